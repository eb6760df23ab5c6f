/** Handles pushes and taps on notifications, also when the phone starts the script only for them. */
import { flushPrefs } from '@/foundation/stores/prefs';
import { appState } from '@/platform/appState';
import type { NoticeTap } from '@/platform/types';
import { setAble } from '../../../modules/ruzu-call/phone/notices';
import { notifier } from '../../../modules/ruzu-call/phone/notifier';
import { lookAtPhone } from '../../../modules/ruzu-call/phone/phoneSettings';
import { setPhoneTexts } from '../../../modules/ruzu-call/phone/phoneTexts';
import { tellOfRinging } from '../../../modules/ruzu-call/phone/ringing';
import { phonePart } from './phonePart';

const TASK = 'RuzuPush';

/** Most starts have nothing to deliver. */
const delivery = () => require('./delivery') as typeof import('./delivery');

/** When a task has ended the phone stops all timers, and without screens soon the script: what waits to be stored would be lost. */
const kept = <T>(task: Promise<T>): Promise<T> => task.finally(flushPrefs);

let onTap: ((tap: NoticeTap) => void) | undefined;
/** Taps that opened the app, until it can show anything. */
const waiting: NoticeTap[] = [];

const hear: Parameters<ReturnType<typeof notifier>['onBackgroundEvent']>[0] = async (event) => {
  const tap = await kept(delivery().hear(event));
  if (!tap) return;
  if (onTap) onTap(tap);
  else waiting.push(tap);
};

const lookForRinging = () => tellOfRinging().catch(() => {});

/** Comes before the first screen: what is called here must not need the phone's modules yet. */
export function listen(): void {
  notifier().onBackgroundEvent(hear);
  const { defineTask } = require('expo-task-manager') as typeof import('expo-task-manager');
  defineTask(TASK, ({ data }) => kept(delivery().receive(data)));

  phonePart.current = {
    async getReady() {
      await lookAtPhone();
      await (require('expo-notifications') as typeof import('expo-notifications')).registerTaskAsync(TASK);
      setAble();
    },
    follow(listener) {
      onTap = listener;
      for (const tap of waiting.splice(0)) listener(tap);
      lookForRinging();
      const stops = [
        notifier().onForegroundEvent(hear),
        appState.onAppPhase((phase) => phase === 'active' && lookForRinging()),
      ];
      return () => {
        onTap = undefined;
        for (const stop of stops) stop();
      };
    },
    setTexts: setPhoneTexts,
  };
}
