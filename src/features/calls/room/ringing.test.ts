import { EventEmitter } from 'node:events';
import { act, renderHook, waitFor } from '@testing-library/react';
import { DisconnectReason, type LocalTrackPublication, ParticipantEvent, type Room, RoomEvent } from 'livekit-client';
import { joinRoom } from './joinRoom';
import { useMicrophone } from './microphone';
import type { RoomState } from './roomState';
import { useCamera } from './useCamera';

const mockTrack = () => Object.assign(new EventEmitter(), { stop: jest.fn() });

/** Like the real one, it stays in its first attempt to connect when another device takes its place meanwhile. */
class mockSlowRoom extends EventEmitter {
  static isFast = false;
  localParticipant = Object.assign(new EventEmitter(), { createTracks: async () => [mockTrack()] });
  connect = () => (mockSlowRoom.isFast ? Promise.resolve() : new Promise(() => {}));
  disconnect = async () => {};
}

jest.mock('livekit-client', () => ({
  ...jest.requireActual('livekit-client'),
  get Room() {
    return mockSlowRoom;
  },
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
  expect(result.current.isOn).toBe(!mutes);
  await waitFor(() => expect(sent().sort()).toEqual(expected));
});

test('a camera that was turned on in a voice call comes back after a reload or a lost room', async () => {
  const state = { isConnected: true, others: [{ identity: 'ben', trackPublications: new Map() }] };
  const call = { active: true, answered: true, video: false, isGroup: true, choicesKey: 'voice', isHeld: false };
  const open = () => {
    const { room, sent } = ringingRoom();
    return { sent, ...renderHook(() => useCamera(room, state as unknown as RoomState, call)) };
  };
  const first = open();
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(first.sent()).toEqual([]);
  await act(async () => first.result.current.toggle());
  first.unmount();
  const next = open();
  await waitFor(() => expect(next.sent()).toEqual(['video']));
});

test('a microphone that a bad connection kept from the room is turned on later', async () => {
  jest.useFakeTimers();
  const { room, sent } = ringingRoom();
  jest.spyOn(room.localParticipant, 'setMicrophoneEnabled').mockRejectedValueOnce(new Error('no response'));
  const { unmount } = renderHook(() => useMicrophone(room, { isInCall: true, answered: true, choicesKey: 'late' }));
  await act(async () => {});
  expect(sent()).toEqual([]);
  await act(() => jest.advanceTimersByTimeAsync(5000));
  expect(sent()).toEqual(['audio']);
  unmount();
  jest.useRealTimers();
});

test('while a call reconnects, its button shows whether the user will be heard', async () => {
  const { room } = ringingRoom();
  const { result, rerender } = renderHook(
    ({ isInCall }) => useMicrophone(room, { isInCall, answered: true, choicesKey: 'reconnecting' }),
    { initialProps: { isInCall: false } },
  );
  expect(result.current.isOn).toBe(true);
  await act(async () => result.current.toggle());
  expect(result.current.isOn).toBe(false);
  await act(async () => rerender({ isInCall: true }));
  expect(room.localParticipant.isMicrophoneEnabled).toBe(false);
  expect(result.current.isOn).toBe(false);
});

/** `rooms`: the room and those that replaced it. */
async function join(isActive: () => boolean, isConfirmed = () => true, isHere = true) {
  const rooms: Room[] = [];
  const onTakenOver = jest.fn();
  const joined = joinRoom({
    url: 'ws://rooms',
    token: '',
    video: false,
    isGroup: false,
    isActive,
    isConfirmed,
    isHere: async () => isHere,
    onRoom: (room) => rooms.push(room),
    onError: (reason) => expect(reason).toBe(''),
    onTakenOver,
  });
  await act(async () => {});
  return { joined, rooms, onTakenOver };
}

test('a device that lost its place while it was connecting joins again at once when the user answers on it', async () => {
  let isActive = false;
  const { joined, rooms } = await join(() => isActive);
  rooms[0]!.emit(RoomEvent.Disconnected, DisconnectReason.DUPLICATE_IDENTITY);
  isActive = true;
  joined.takePart();
  await act(async () => {});
  expect(rooms).toHaveLength(2);
  joined.leave();
});

test('a microphone that was on its way when another device took the place is closed, and opened in a new room', async () => {
  mockSlowRoom.isFast = true;
  const { joined, rooms } = await join(() => true);
  const publish = (room: Room) => {
    const track = mockTrack();
    room.localParticipant.emit(ParticipantEvent.LocalTrackPublished, { track } as unknown as LocalTrackPublication);
    return track.stop.mock.calls.length;
  };
  rooms[0]!.emit(RoomEvent.Disconnected, DisconnectReason.DUPLICATE_IDENTITY);
  await act(async () => {});
  const opening = rooms[1]!.localParticipant.createTracks({ audio: true });
  expect(rooms.map(publish)).toEqual([1, 0]);
  joined.leave();
  expect(rooms.map(publish)).toEqual([1, 1]);
  expect((await opening)[0]!.stop).toHaveBeenCalled();
});

test('a device whose answer is not confirmed yet leaves its place to another one until it is', async () => {
  let isConfirmed = false;
  const { joined, rooms } = await join(
    () => true,
    () => isConfirmed,
  );
  rooms[0]!.emit(RoomEvent.Disconnected, DisconnectReason.DUPLICATE_IDENTITY);
  await act(async () => {});
  expect(rooms).toHaveLength(1);
  isConfirmed = true;
  joined.takePart();
  await act(async () => {});
  expect(rooms).toHaveLength(2);
  joined.leave();
});

test.each([
  ['only rings', true, 3, 0],
  ['talks for them', false, 1, 1],
])('after a lost connection, another device of the user takes the place and %s', async (_, isHere, count, ends) => {
  mockSlowRoom.isFast = true;
  const { joined, rooms, onTakenOver } = await join(
    () => true,
    () => true,
    isHere,
  );
  rooms[0]!.emit(RoomEvent.Reconnecting);
  rooms[0]!.emit(RoomEvent.Reconnected);
  for (const room of [0, 1]) {
    rooms[room]?.emit(RoomEvent.Disconnected, DisconnectReason.DUPLICATE_IDENTITY);
    await act(async () => {});
  }
  expect(rooms).toHaveLength(count);
  expect(onTakenOver).toHaveBeenCalledTimes(ends);
  joined.leave();
});
