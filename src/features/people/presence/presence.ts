/**
 * Tells others that the user has the app open: regular reports to the server and, for people who are watching, signs of
 * life on the user's own realtime channel. Users who hide their status or leave the app are not on the channel at all.
 */
import { useEffect } from 'react';
import { activeUid } from '@/foundation/stores/account';
import { onSignOut } from '@/foundation/stores/signOutSteps';
import { onBlocked, setPresence } from '@/messaging/chatService';
import { onOwnChange } from '@/messaging/live/chatsFeed';
import { oneAtATime } from '@/messaging/room/oneAtATime';
import { appState } from '@/platform/appState';
import { useSession } from '@/session/SessionProvider';
import { presenceChannel } from './presenceChannel';
import { HEARTBEAT_MS, REFRESH_MS, WATCH_HOLD_MS } from './presenceRules';

let running: { stop(): Promise<void>; report(): Promise<void> } | undefined;

/** Call it when the user has chosen whether others see them online. Their other devices hear of it from the backend. */
export const reportPresence = (): Promise<void> | undefined => running?.report();

/** Starts reporting. Returns a function that stops it and resolves once the server knows. */
export function startPresence(uid: string): () => Promise<void> {
  let isActive = false;
  let reportedAt = 0;
  let reports: ReturnType<typeof setInterval> | undefined;
  let trackedAt = 0;
  let watchedUntil = 0;
  let refresh: ReturnType<typeof setTimeout> | undefined;

  const channel = presenceChannel(uid, {
    key: uid,
    listen: (own, listener) =>
      own.on(
        'broadcast',
        { event: 'watch' },
        listener(() => {
          watchedUntil = Date.now() + WATCH_HOLD_MS;
          refreshOn();
        }),
      ),
    onJoined() {
      track();
      refreshOn();
      // The server may have marked the user as offline while the connection was lost.
      if (Date.now() - reportedAt > HEARTBEAT_MS / 2) report();
    },
    onLost() {
      clearTimeout(refresh);
      refresh = undefined;
    },
  });

  function track() {
    trackedAt = Date.now();
    channel
      .joined()
      ?.track({ at: trackedAt })
      .catch(() => {});
  }

  function refreshOn() {
    if (refresh !== undefined || Date.now() > watchedUntil) return;
    refresh = setTimeout(
      () => {
        refresh = undefined;
        if (Date.now() > watchedUntil) return;
        track();
        refreshOn();
      },
      Math.max(0, trackedAt + REFRESH_MS - Date.now()),
    );
  }

  const report = oneAtATime(async () => {
    reportedAt = Date.now();
    const other = activeUid();
    // After an account switch, the server would count this report for the new account.
    if (other && other !== uid) return;
    const isHidden = await setPresence(isActive).catch(() => undefined);
    // Others see who is on the channel, so it opens only once the backend has said that the user doesn't hide.
    if (!isActive || isHidden) channel.close();
    else if (isHidden === false) channel.open();
  });

  function setActive(active: boolean): Promise<void> | undefined {
    if (active === isActive) return;
    isActive = active;
    clearInterval(reports);
    if (active) reports = setInterval(report, HEARTBEAT_MS);
    else channel.close();
    return report();
  }

  const stopHearing = appState.onAppPhase((phase) => setActive(phase === 'active'));
  // A blocked person stays on the channel until they leave the chat. Asking the server tells them nothing any more.
  const stopTelling = onBlocked(() => {
    channel
      .joined()
      ?.send({ type: 'broadcast', event: 'changed', payload: {} })
      .catch(() => {});
  });
  const stopFollowing = onOwnChange((what) => what === 'profile' && isActive && report());
  const own = {
    async stop() {
      stopHearing();
      stopFollowing();
      stopTelling();
      if (running === own) running = undefined;
      await setActive(false);
    },
    report,
  };
  running?.stop();
  running = own;
  setActive(appState.appPhase() === 'active');
  return own.stop;
}

/** Reports the user's presence while a user is signed in. */
export function usePresenceHeartbeat(): void {
  const uid = useSession().user?.id;
  useEffect(() => {
    if (!uid) return;
    const stop = startPresence(uid);
    return () => {
      stop();
    };
  }, [uid]);
}

onSignOut.add('presence', () => running?.stop());
