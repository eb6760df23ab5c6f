/** Texts and parameters for statuses that are answered or forwarded. */
import { cutText } from '@/foundation/text/cutText';
import type { Dictionary } from '@/i18n/en';
import { labelled } from '@/i18n/labelled';
import type { StatusItem } from '../service';

const QUOTED = 80;

/** Short description of a status. Empty for a text that this device can't decrypt. */
function statusPreview({ kind, content }: StatusItem, t: Dictionary): string {
  if (kind === 'text') return cutText(content?.text ?? '', QUOTED);
  if (content?.au) return `🎤 ${t.voiceMessage}`;
  return kind === 'video' ? `🎬 ${t.video}` : `📷 ${t.photo}`;
}

export const replyBody = (text: string, item: StatusItem, t: Dictionary, lang: string): string =>
  `${text.trim()}\n\n↩ ${labelled(t.statusReply, statusPreview(item, t), lang)}`;

/** Route parameters for the forward screen. `file` is the local path of the photo or video. */
export function shareParams({ kind, content }: StatusItem, file = '') {
  const { au, text = '', w = 0, h = 0, ms = 0 } = content ?? {};
  return { sk: au ? 'voice' : kind, su: file, stx: text, sw: String(w), sh: String(h), sms: String(ms) };
}
