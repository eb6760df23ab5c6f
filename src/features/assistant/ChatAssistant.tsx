import { useEffect } from 'react';
import type { ChatPartProps } from '@/features/chat';
import { rememberLatestChat } from './consent';
import { SummaryWindow } from './summary/SummaryWindow';
import { LanguageSheet } from './translation/LanguageSheet';
import { useAutoTranslation } from './translation/useAutoTranslation';

/** The assistant's parts of an open chat: automatic translation, the language sheet and the summary window. */
export function ChatAssistant({ chat }: ChatPartProps) {
  useAutoTranslation(chat);
  useEffect(() => rememberLatestChat(chat), [chat]);
  return (
    <>
      <LanguageSheet chat={chat} />
      <SummaryWindow chat={chat} />
    </>
  );
}
