import { useI18n } from '@/i18n/engine';
import { useLockedChats } from '@/keys/lockedChats';
import { useChats } from '@/messaging/list/ChatsProvider';
import { AsideScreen } from './AsideScreen';

export function ArchivedScreen() {
  const { t } = useI18n();
  const { chats } = useChats();
  const locked = useLockedChats();
  const rows = chats?.filter((row) => row.archived && !locked.includes(row.conversation_id)) ?? null;
  return <AsideScreen title={t.archived} icon="archive" hint={t.archivedHint} none={t.noArchived} rows={rows} />;
}
