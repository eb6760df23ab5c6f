import { showAlert } from '@/foundation/alerts';
import { logFailure } from '@/foundation/errors';
import { appLanguage, stringsFor } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { appState } from '@/platform/appState';
import { chatDetails, groupPerm } from '../chatService';
import type { Message } from '../types';

/**
 * Tells the user that only admins may send such messages in a group. Forwarding doesn't know this beforehand, because the
 * chat list has no permissions.
 */
export async function tellForbidden({ conversation_id, kind }: Message): Promise<void> {
  const isPoll = kind === 'poll' || kind === 'event';
  const hasFile = kind === 'image' || kind === 'video' || kind === 'voice' || kind === 'file';
  if (!(isPoll || hasFile) || appState.appPhase() !== 'active') return;
  try {
    const details = await chatDetails(conversation_id);
    if (!details || details.me.role === 'admin' || groupPerm(details, isPoll ? 'polls' : 'media') === 'all') return;
    const lang = await appLanguage();
    const t = stringsFor(lang);
    showAlert(details.title ?? '', labelled(isPoll ? t.permPolls : t.permMedia, t.permAdminsOnly, lang));
  } catch (error) {
    logFailure('Telling that a message is forbidden', error);
  }
}
