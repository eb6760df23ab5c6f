import { router } from 'expo-router';
import { ensurePermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { reopenCall } from './callWindow';

/**
 * Starts a call, or returns to the minimised one in the same chat. Without camera access it becomes a voice call; without
 * a microphone there is no call.
 */
export async function placeCall(conv: string, video: boolean, name: string, t: Dictionary): Promise<void> {
  if (reopenCall(conv)) return;
  if (!(await ensurePermission('microphone', t))) return;
  const withCamera = video && (await ensurePermission('camera', t));
  const params = { id: 'new', role: 'caller', conv, video: withCamera ? '1' : '0', name };
  router.push({ pathname: '/call/[id]', params });
}
