/**
 * Owns the camera of one room: opens it for a preview, publishes it, and restarts it when it stalls. Steps run one after
 * the other, so that a button, a timer and a resumed call never change the camera at the same time.
 */
import { ConnectionState, createLocalVideoTrack, type LocalVideoTrack, type Room, Track } from 'livekit-client';
import { RuzuCall } from '@/foundation/phone/companion';
import { createStore } from '@/foundation/stores/store';
import { isOnWifi } from '@/media/dataMode';
import { callPrefs } from './callPrefs';
import {
  afterNetworkChange,
  type LadderState,
  maxRung,
  newController,
  type QualityRung,
  rungOf,
  startRung,
} from './ladder';
import { CODEC, cameraCapture, type Facing, isWeakPhone, publishOptions } from './roomOptions';

/** Getters, because both values change during the call. */
interface CameraCall {
  isGroup(): boolean;
  isHeld(): boolean;
  isAnswered(): boolean;
}

interface CameraState {
  track: LocalVideoTrack | null;
  facing: Facing;
  isPublished: boolean;
}

export type Camera = ReturnType<typeof createCamera>;

const isLive = (track: LocalVideoTrack | null): track is LocalVideoTrack =>
  !!track && track.mediaStreamTrack.readyState !== 'ended';

/** Does nothing when the sender already uses this rung, or when it sends several sizes. */
async function applyRung({ sender }: LocalVideoTrack, { scale, fps, kbps }: QualityRung): Promise<void> {
  const parameters = sender?.getParameters();
  const [encoding, ...more] = parameters?.encodings ?? [];
  if (!encoding || more.length) return;
  const isSame =
    encoding.maxBitrate === 1000 * kbps &&
    encoding.maxFramerate === fps &&
    (encoding.scaleResolutionDownBy ?? 1) === scale;
  if (isSame) return;
  Object.assign(encoding, { maxBitrate: 1000 * kbps, maxFramerate: fps, scaleResolutionDownBy: scale });
  await sender!.setParameters(parameters!);
}

export function createCamera(room: Room, call: CameraCall) {
  const state = createStore<CameraState>({ track: null, facing: 'user', isPublished: false });
  let isWanted = false;
  let isClosed = false;
  let controller: LadderState | null = null;
  let queue = Promise.resolve();

  /** Runs one action after the other. Failures are ignored here, because `watchCamera` restarts a broken camera. */
  function run(action: () => Promise<unknown> | undefined): Promise<void> {
    queue = queue.then(async () => {
      if (!isClosed) await action();
    });
    queue = queue.catch(() => {});
    return queue;
  }

  const change = (part: Partial<CameraState>) => state.set((old) => ({ ...old, ...part }));
  const publication = () => room.localParticipant.getTrackPublication(Track.Source.Camera);
  const kind = () => ({ isGroup: call.isGroup(), lowData: callPrefs().lowData });
  const isNeeded = () => isWanted && !call.isHeld();

  async function open(facing: Facing) {
    if (isLive(state.get().track)) return;
    const track = await createLocalVideoTrack(cameraCapture(kind(), facing));
    // The user left the call while the camera was opening.
    if (isClosed) track.stop();
    else change({ track, facing });
  }

  async function publish() {
    const { track } = state.get();
    if (
      !call.isAnswered() ||
      !isLive(track) ||
      room.state !== ConnectionState.Connected ||
      publication()?.track === track
    )
      return;
    const { isGroup, lowData } = kind();
    const upKbps = RuzuCall.linkBandwidthKbps();
    const first = startRung(CODEC, { lowData, wifi: isOnWifi(), upKbps });
    controller = isGroup ? null : newController(CODEC, first, maxRung(CODEC, lowData, isWeakPhone));
    const options = publishOptions({ isGroup, lowData }, rungOf(CODEC, first));
    await room.localParticipant.publishTrack(track, { ...options, source: Track.Source.Camera });
    await fitSender();
    change({ isPublished: true });
  }

  async function fitSender() {
    const { track } = state.get();
    if (track && controller) await applyRung(track, rungOf(CODEC, controller.rung)).catch(() => {});
  }

  async function drop() {
    const { track } = state.get();
    const published = publication()?.track;
    if (published) await room.localParticipant.unpublishTrack(published, true).catch(() => {});
    if (track !== published) track?.stop();
    controller = null;
    change({ track: null, isPublished: false });
  }

  async function start(facing: Facing) {
    await open(facing);
    if (room.remoteParticipants.size) await publish();
  }

  async function restart() {
    await drop();
    if (isNeeded()) await start(state.get().facing);
  }

  function turnOff() {
    isWanted = false;
    return run(() => (publication()?.track ? publication()!.mute() : drop()));
  }

  return {
    state,
    isWanted: () => isWanted,
    isNeeded,
    isMuted: () => publication()?.isMuted === true,
    isLive: () => isLive(state.get().track),
    controller: () => controller,
    setController(next: LadderState) {
      controller = next;
    },
    fitSender,

    /** Shows the user their own camera before anyone else has joined. */
    preview() {
      isWanted = true;
      return run(() => (isNeeded() ? open(state.get().facing) : undefined));
    },
    publishIfNeeded: () => run(() => (isNeeded() && room.remoteParticipants.size ? publish() : undefined)),
    /** `isBroken` is asked when the steps before it are done: a slow phone may only just have opened the camera. */
    restartIfNeeded: (isBroken = () => true) => run(() => (isNeeded() && isBroken() ? restart() : undefined)),

    turnOff,
    turnOn() {
      isWanted = true;
      return run(async () => {
        if (!isNeeded()) return;
        const held = publication();
        if (held?.track && held.track === state.get().track) await held.unmute();
        else await restart();
      });
    },
    switchFacing: () =>
      run(async () => {
        const { track, facing } = state.get();
        if (!isLive(track)) return;
        const other = facing === 'user' ? 'environment' : 'user';
        const turnTo = (to: Facing) => track.restartTrack(cameraCapture(kind(), to));
        try {
          await turnTo(other);
          change({ facing: other });
        } catch {
          await turnTo(facing).catch(restart);
        }
        // The media client recalculates the encoding for each new camera.
        await fitSender();
      }),

    onNetworkChange() {
      if (controller) controller = afterNetworkChange(controller, Date.now());
    },
    close() {
      isClosed = true;
      state.get().track?.stop();
    },
  };
}
