/** What leaves the viewer as a message. */
import type { Dictionary } from '@/i18n/en';
import type { StatusItem } from '../service';

const QUOTED = 80;

/** A status in a few words; of a text that can't be read here there are none. */
function statusPreview({ kind, content }: StatusItem, t: Dictionary): string {
  if (kind === 'text') return (content?.text ?? '').slice(0, QUOTED);
  if (content?.au) return `🎤 ${t.voiceMessage}`;
  return kind === 'video' ? `🎬 ${t.video}` : `📷 ${t.photo}`;
}

export const replyBody = (text: string, item: StatusItem, t: Dictionary): string =>
  `${text.trim()}\n\n↩ ${t.statusReply}: ${statusPreview(item, t)}`;

/** For the screen that sends it to chats. `file`: where its medium lies on this device. */
export function shareParams({ kind, content }: StatusItem, file = '') {
  const { au, text = '', w = 0, h = 0, ms = 0 } = content ?? {};
  return { sk: au ? 'voice' : kind, su: file, stx: text, sw: String(w), sh: String(h), sms: String(ms) };
}
