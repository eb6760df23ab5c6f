import { attempt, showAlert } from '@/foundation/alerts';
import { cutText } from '@/foundation/text/cutText';
import { ensurePermission } from '@/foundation/ui/permissions';
import { labelled } from '@/i18n/labelled';
import { dayAndClock } from '@/i18n/times';
import { isChatLocked } from '@/keys/lockedChats';
import { setReminder } from '@/messaging/reminders';
import type { Message } from '@/messaging/types';
import { wordsOf } from '../menus/messageActions';
import type { OpenChat } from '../state/chatState';

const LONGEST = 120;

export async function remind(chat: OpenChat, message: Message, at: number): Promise<void> {
  const { conv, title, senderName, t, lang } = chat;
  if (!(await ensurePermission('notifications', t))) return;
  const writer = senderName(message.sender_id);
  const said = labelled(writer, cutText(wordsOf(message, chat), LONGEST), lang);
  const isSet = await attempt(t, () =>
    setReminder({
      messageId: message.id,
      messageAt: message.created_at,
      conv,
      at,
      title: `⏰ ${title || 'Ruzuvavi'}`,
      body: isChatLocked(conv) ? t.reminderLocked : said,
      writer,
    }),
  );
  if (isSet) showAlert('', t.reminderSetFor(dayAndClock(new Date(at).toISOString(), lang, t)));
}
