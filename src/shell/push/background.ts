/** Handles pushes and taps on notifications, even if the phone starts the script only for them. */
import { flushPrefs } from '@/foundation/stores/prefs';
import { appState } from '@/platform/appState';
import type { NoticeTap } from '@/platform/types';
import { setAble } from '../../../modules/ruzu-call/phone/notices';
import { notifier } from '../../../modules/ruzu-call/phone/notifier';
import { readPhoneStatus } from '../../../modules/ruzu-call/phone/phoneSettings';
import { setPhoneTexts } from '../../../modules/ruzu-call/phone/phoneTexts';
import { reportRingingCalls } from '../../../modules/ruzu-call/phone/ringing';
import { phonePart } from './phonePart';

const TASK = 'RuzuPush';

/** Loaded on demand, because most starts have nothing to deliver. */
const delivery = () => require('./delivery') as typeof import('./delivery');

/**
 * After a task, the phone stops all timers and soon the script. Flushing the preferences saves their pending writes.
 */
const flushAfter = <T>(task: Promise<T>): Promise<T> => task.finally(flushPrefs);

let onTap: ((tap: NoticeTap) => void) | undefined;
/** Taps that opened the app, until it can show a screen. */
const pendingTaps: NoticeTap[] = [];

const onNoticeEvent: Parameters<ReturnType<typeof notifier>['onBackgroundEvent']>[0] = async (event) => {
  const tap = await flushAfter(delivery().handleNoticeEvent(event));
  if (!tap) return;
  if (onTap) onTap(tap);
  else pendingTaps.push(tap);
};

const checkRinging = () => reportRingingCalls().catch(() => {});

/** Runs before the first screen, so nothing called here may need the phone's native modules yet. */
export function listen(): void {
  notifier().onBackgroundEvent(onNoticeEvent);
  const { defineTask } = require('expo-task-manager') as typeof import('expo-task-manager');
  defineTask(TASK, ({ data }) => flushAfter(delivery().handlePush(data)));

  phonePart.current = {
    async getReady() {
      await readPhoneStatus();
      await (require('expo-notifications') as typeof import('expo-notifications')).registerTaskAsync(TASK);
      setAble();
    },
    follow(listener) {
      onTap = listener;
      for (const tap of pendingTaps.splice(0)) listener(tap);
      checkRinging();
      const stops = [
        notifier().onForegroundEvent(onNoticeEvent),
        appState.onAppPhase((phase) => phase === 'active' && checkRinging()),
      ];
      return () => {
        onTap = undefined;
        for (const stop of stops) stop();
      };
    },
    setTexts: setPhoneTexts,
  };
}
