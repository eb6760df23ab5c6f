import { EventEmitter } from 'node:events';
import { act, renderHook } from '@testing-library/react';
import type { Room } from 'livekit-client';
import { useMicrophone } from './microphone';
import type { RoomState } from './roomState';
import { useCamera } from './useCamera';

jest.mock('livekit-client', () => ({
  ...jest.requireActual('livekit-client'),
  createLocalVideoTrack: async () => ({ kind: 'video', mediaStreamTrack: { readyState: 'live' }, stop() {} }),
}));

interface Track {
  kind: string;
  isMuted?: boolean;
}

/** A room that a ringing phone has already joined. */
function ringingRoom() {
  const published: Track[] = [];
  const microphone = () => published.find(({ kind }) => kind === 'audio');
  const localParticipant = {
    get isMicrophoneEnabled() {
      return microphone()?.isMuted === false;
    },
    publishData: async () => {},
    getTrackPublication: (source: string) => (source === 'microphone' ? microphone() : undefined),
    createTracks: async () => {
      const mute = async () => void Object.assign(track, { isMuted: true });
      const track = { kind: 'audio', isMuted: false, mute, stop() {} };
      return [track];
    },
    publishTrack: async (track: Track) => void published.push(track),
    setMicrophoneEnabled: async (on: boolean) => {
      if (!microphone()) published.push({ kind: 'audio' });
      microphone()!.isMuted = !on;
    },
  };
  const remoteParticipants = new Map([['ben', {}]]);
  const room = Object.assign(new EventEmitter(), { state: 'connected', localParticipant, remoteParticipants });
  const sent = () => published.filter(({ isMuted }) => !isMuted).map(({ kind }) => kind);
  return { room: room as unknown as Room, sent };
}

test.each([
  ['talks at once', false, ['audio', 'video']],
  ['stays muted if they chose so', true, ['video']],
])('nobody hears or sees the caller before answering, who then %s', async (_, mutes, expected) => {
  const { room, sent } = ringingRoom();
  const state = { isConnected: true, others: [{ identity: 'ben', trackPublications: new Map() }] };
  const choicesKey = `ringing ${mutes}`;
  const { result, rerender } = renderHook(
    ({ answered }) => {
      const call = { active: true, answered, video: true, isGroup: true, choicesKey, isHeld: false };
      useCamera(room, state as unknown as RoomState, call);
      return useMicrophone(room, { isInCall: true, answered, choicesKey });
    },
    { initialProps: { answered: false } },
  );
  await act(async () => {});
  if (mutes) await act(async () => result.current.toggle());
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect([sent(), result.current.isOn]).toEqual([[], !mutes]);
  rerender({ answered: true });
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(sent().sort()).toEqual(expected);
});
