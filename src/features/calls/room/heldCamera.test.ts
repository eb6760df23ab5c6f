import { EventEmitter } from 'node:events';
import { act, renderHook } from '@testing-library/react';
import type { Room } from 'livekit-client';
import { useHold } from './hold';
import type { RoomState } from './roomState';
import { useCamera } from './useCamera';

jest.mock('livekit-client', () => ({
  ...jest.requireActual('livekit-client'),
  createLocalVideoTrack: async () => ({ mediaStreamTrack: { readyState: 'live' }, stop() {} }),
}));

test('camera and microphone are back at once when a held call resumes, even if it was reconnecting when it was held', async () => {
  const localParticipant = {
    isMicrophoneEnabled: false,
    publishData: async () => {},
    getTrackPublication: () => undefined,
    setMicrophoneEnabled: async () => {},
  };
  const room = Object.assign(new EventEmitter(), {
    state: 'connected',
    localParticipant,
    remoteParticipants: new Map(),
  }) as unknown as Room;
  const state = { isConnected: true, others: [] } as unknown as RoomState;
  const choicesKey = 'held';
  const { result } = renderHook(() => {
    const { isHeld, hold, resume } = useHold(room, { isConnected: true, choicesKey });
    const call = { active: true, answered: true, video: true, isGroup: false, choicesKey, isHeld };
    return { hold, resume, ...useCamera(room, state, call) };
  });
  await act(async () => {});
  expect(result.current.isOn).toBe(true);

  await act(async () => result.current.hold({ isOn: true, turnOff: result.current.camera.turnOff }));
  expect(result.current.isOn).toBe(false);
  await act(async () => {
    expect(result.current.resume().mic).toBe(true);
    result.current.toggle();
  });
  expect(result.current.isOn).toBe(true);
});
