import { useEffect } from 'react';
import { useI18n } from '@/i18n/engine';
import { notifications } from '@/platform/notifications';

/**
 * Shows a notification for an incoming call while another browser tab is open. Browsers get no push notifications for
 * calls.
 */
export function useCallNotice(callId: string | null, title: string): void {
  const { t } = useI18n();
  useEffect(() => {
    if (!callId || !title || notifications.isReachable) return;
    const id = `call.${callId}`;
    const data = { type: 'call', callId, callerName: title };
    notifications.show(id, { title, body: t.incomingCall, data, channel: 'calls', silent: true }).catch(() => {});
    return () => void notifications.dismiss(id).catch(() => {});
  }, [callId, title, t]);
}
