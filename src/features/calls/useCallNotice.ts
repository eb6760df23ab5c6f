import { useEffect } from 'react';
import { useI18n } from '@/i18n/engine';
import { notifications } from '@/platform/notifications';

/** Nobody notifies a browser from outside: its page tells that it rings while another one is in front. */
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
