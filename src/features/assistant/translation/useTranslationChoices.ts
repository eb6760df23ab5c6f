import { useEffect } from 'react';
import { useI18n } from '@/i18n/engine';
import { useChats } from '@/messaging/list/ChatsProvider';
import { syncTranslatePrefs } from './choices';

/** Keeps the companion module up to date about the app's language and the user's chats. */
export function useTranslationChoices(): void {
  const { lang } = useI18n();
  const ids = (useChats().chats ?? [])
    .map(({ conversation_id }) => conversation_id)
    .sort()
    .join();
  useEffect(() => syncTranslatePrefs(lang, ids ? ids.split(',') : undefined), [lang, ids]);
}
