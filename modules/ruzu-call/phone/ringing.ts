/** Rings for calls while the app isn't in front, and controls the phone's sensors and windows during a call. */
import { withTimeout } from '@/foundation/errors';
import { appState } from '@/platform/appState';
import type { IncomingCallNotice, Operations } from '../operations';
import { callService, isCalling, restartClock } from './callService';
import { emit } from './events';
import { isCallOver, noteCallOver, setFullScreenCalls, wantsFullScreenCalls } from './noticeState';
import {
  hideNotice,
  inTurn,
  type NoticeData,
  notifyKit,
  OPENS_APP,
  showNotice,
  showNoticeAt,
  shownNotices,
  silently,
} from './notifier';
import { readPhoneStatus } from './phoneSettings';
import { phoneTexts } from './phoneTexts';

/** Callers give up after 45 s. This timeout only ends the ringing if the push that should end it is lost. */
const LONGEST_RING_MS = 60_000;
const SETTLED_MS = 400;
const TEST_AFTER_MS = 5000;
const TEST_RING_MS = 15_000;

/** Vibration pattern in ms: no delay, then 800 on and 1200 off, for longer than any call rings. */
const SHAKES = [0, ...Array.from({ length: 45 }, (_, i) => (i % 2 ? 1200 : 800))];

interface RingTexts {
  title: string;
  body: string;
  answer: string;
  decline: string;
}

const idOf = (callId: string) => `call.${callId}`;

let isInCall = false;

async function mayFillScreen(): Promise<boolean> {
  // If the phone doesn't report its status, the call rings anyway.
  const status = await readPhoneStatus().catch(() => null);
  return wantsFullScreenCalls() && !!status?.fullScreen;
}

function ringingLook(isFullScreen: boolean, lasts: number) {
  const { AndroidCategory, AndroidImportance, AndroidVisibility } = notifyKit();
  return {
    category: AndroidCategory.CALL,
    importance: AndroidImportance.HIGH,
    visibility: AndroidVisibility.PUBLIC,
    ongoing: true,
    loopSound: true,
    timeoutAfter: lasts,
    ...(isFullScreen ? { fullScreenAction: { id: 'default', ...OPENS_APP } } : { lightUpScreen: true }),
  };
}

/** During another call the ringtone doesn't loop, because it would disturb the conversation. */
export const ring = (call: IncomingCallNotice, texts: RingTexts): Promise<void> =>
  inTurn(async () => {
    const isFullScreen = await mayFillScreen();
    if (isCallOver(call.callId)) return;
    const isBusy = isInCall || isCalling();
    const { callId, conversationId, video, group, groupTitle, callerName } = call;
    await showNotice({
      id: idOf(callId),
      title: texts.title,
      body: texts.body,
      data: {
        type: 'call',
        callId,
        conversationId,
        video: video ? '1' : '',
        group: group ? '1' : '',
        groupTitle,
        callerName,
        at: String(Date.now()),
      },
      channelId: 'calls',
      android: {
        ...ringingLook(isFullScreen && !isBusy, LONGEST_RING_MS),
        ...(isBusy && { loopSound: false, ...silently() }),
        actions: [
          { title: texts.decline, pressAction: { id: 'decline' } },
          { title: texts.answer, pressAction: { id: 'answer', ...OPENS_APP } },
        ],
      },
    });
  });

const ends = new Map<string, () => void>();
export async function untilSilent(callId: string): Promise<void> {
  if (isCallOver(callId)) return;
  const end = new Promise<void>((resolve) => ends.set(callId, resolve));
  await withTimeout(end, LONGEST_RING_MS).catch(() => {});
  ends.delete(callId);
}

/** Ends the ringing. Returns the data of the call's notification if the phone was still ringing. */
export function endRing(callId: string): Promise<NoticeData | undefined> {
  noteCallOver(callId);
  ends.get(callId)?.();
  return inTurn(async () => {
    const shown = (await shownNotices()).find(({ id }) => id === idOf(callId));
    await hideNotice(idOf(callId));
    return shown?.data;
  });
}

/**
 * For an app that comes to the front, perhaps because of the call: the call screen takes over from the notification. Behind
 * the lock screen the app is in front for only a moment, and the notification must stay for answering or declining there.
 */
export async function reportRingingCalls(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, SETTLED_MS));
  if (appState.appPhase() !== 'active') return;
  for (const { data } of await shownNotices()) {
    const { type, callId, conversationId = '', video, group, groupTitle = '', callerName = '' } = data;
    if (type !== 'call' || !callId || isCallOver(callId)) continue;
    emit('onIncomingCall', { callId, conversationId, video: !!video, group: !!group, groupTitle, callerName });
  }
}

const sounds = () =>
  require('react-native-incall-manager').default as typeof import('react-native-incall-manager').default;
let hasProximity: Promise<boolean> | undefined;
const hasFeature = (name: string) =>
  (require('expo-device') as typeof import('expo-device')).hasPlatformFeatureAsync(name);
const pictureInPicture = () => require('expo-pip').default as typeof import('expo-pip').default;

/** The aspect ratio of the picture-in-picture window: upright, like the phone during a call. */
const WINDOW = { width: 9, height: 16 };

export const ringing: Partial<Operations> = {
  setCallMode(on) {
    isInCall = on;
    if (on) restartClock();
  },
  ...callService,
  async stopRinging(callId) {
    await endRing(callId);
  },
  startRingtone: () => sounds().startRingtone('_DEFAULT_', SHAKES, '', -1),
  stopRingtone: () => sounds().stopRingtone(),
  async testRing() {
    const isFullScreen = await mayFillScreen();
    await showNoticeAt(Date.now() + TEST_AFTER_MS, {
      id: 'call.test',
      title: 'Ruzuvavi',
      body: phoneTexts().testRinging,
      data: {},
      channelId: 'calls',
      android: { ...ringingLook(isFullScreen, TEST_RING_MS), ongoing: false },
    });
  },
  /**
   * While this is on, the screen turns off when something is near. Without the sensor, the package would turn it off
   * permanently.
   */
  async setProximity(on) {
    hasProximity ??= hasFeature('android.hardware.sensor.proximity');
    if (!(await hasProximity)) return;
    if (on) sounds().turnScreenOff();
    else sounds().turnScreenOn();
  },
  hasPictureInPicture: () => hasFeature('android.software.picture_in_picture'),
  setPictureInPicture: (allowed) =>
    pictureInPicture().setPictureInPictureParams({ ...WINDOW, autoEnterEnabled: allowed }),
  isInPictureInPicture: () => pictureInPicture().isInPipMode() === true,
  enterPictureInPicture() {
    if (pictureInPicture().isInPipMode() === undefined) return false;
    pictureInPicture().enterPipMode(WINDOW);
    return true;
  },
  setFullScreenCalls,
  getFullScreenCalls: wantsFullScreenCalls,
};
