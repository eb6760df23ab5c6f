import { EventEmitter } from 'node:events';
import { act, renderHook, waitFor } from '@testing-library/react';
import type { Room } from 'livekit-client';
import { supabase } from '@/foundation/backend/backend';
import type { Events, NativeModule } from '../../../../../modules/ruzu-call';
import { useCallTranslation } from './useCallTranslation';

interface Phone {
  listeners: Set<Events['onCaption']>;
  isPaused: boolean;
  canCaption: boolean;
}

/** Stands in for the phone: speech recognition returns what the test says, and a translation names its language. */
jest.mock('../../../../../modules/ruzu-call', () => {
  const phone: Phone = { listeners: new Set(), isPaused: false, canCaption: true };
  const nativeModule: NativeModule = {
    canLiveCaption: () => phone.canCaption,
    startLiveCaptions: () => true,
    pauseLiveCaptions: (paused) => {
      phone.isPaused = paused;
    },
    translate: async (text, lang) => (text === 'OK' ? 'SAME' : `${text} (${lang})`),
    addListener(event, listener) {
      if (event !== 'onCaption') return { remove() {} };
      phone.listeners.add(listener as Events['onCaption']);
      return { remove: () => void phone.listeners.delete(listener as Events['onCaption']) };
    },
  };
  return { nativeModule, phone };
});
const { phone } = jest.requireMock<{ phone: Phone }>('../../../../../modules/ruzu-call');
const mockSpoken: string[] = [];
jest.mock('expo-speech', () => ({
  speak: (text: string, { onDone }: { onDone(): void }) => {
    mockSpoken.push(text);
    if (!text.startsWith('Long')) setTimeout(onDone);
  },
  stop: async () => {},
}));

const phoneHears = (text: string) =>
  act(async () => {
    for (const listener of [...phone.listeners]) listener({ text, final: true });
  });

/** A fake media room, which delivers messages between its participants. */
function openRoom() {
  const people = new Map<string, EventEmitter>();
  return (name: string): Room => {
    const room = new EventEmitter();
    const own = { identity: name.toLowerCase(), name };
    for (const other of people.values()) other.emit('participantConnected', own);
    people.set(own.identity, room);
    const publishData = async (data: Uint8Array, { topic, destinationIdentities: to }: Record<string, never>) => {
      for (const [identity, other] of people) {
        const isMeant = !to || (to as string[]).includes(identity);
        if (other !== room && isMeant) other.emit('dataReceived', data, own, undefined, topic);
      }
    };
    const microphone = { track: { mediaStreamTrack: {} } };
    const localParticipant = { ...own, publishData, getTrackPublication: () => microphone };
    return Object.assign(room, { localParticipant, remoteParticipants: new Map() }) as unknown as Room;
  };
}

const START = { isHeard: true, callId: undefined as string | undefined };
const join = (room: Room, lang: string, start = START) =>
  renderHook((now: typeof START) => useCallTranslation(room, { mediaKey: 'secret', lang, isConnected: true, ...now }), {
    initialProps: start,
  });

test('the others read captions in their language, but nothing that is said with the microphone off', async () => {
  const enter = openRoom();
  const awa = join(enter('Awa'), 'en');
  const bih = join(enter('Bih'), 'fr');
  const texts = () => bih.result.current.captions.map(({ text }) => text);
  await act(async () => awa.result.current.toggle());
  await waitFor(() => expect(bih.result.current).toMatchObject({ on: true, mine: false, startedBy: 'Awa' }));

  await phoneHears('Hello');
  await waitFor(() => expect(texts()).toEqual(['Hello (fr)']));
  expect(mockSpoken).toEqual(['Hello (fr)']);

  awa.rerender({ ...START, isHeard: false });
  expect(phone.isPaused).toBe(true);
  await phoneHears('To somebody beside me');
  awa.rerender(START);
  expect(phone.isPaused).toBe(false);
  await phoneHears('OK');
  await waitFor(() => expect(texts()).toEqual(['Hello (fr)', 'OK']));
  expect(mockSpoken).toHaveLength(1);

  const che = join(enter('Che'), 'sw');
  await waitFor(() => expect(che.result.current.startedBy).toBe('Awa'));
  await act(async () => bih.result.current.decline());
  expect(bih.result.current).toMatchObject({ on: false, captions: [] });
  await phoneHears('And now?');
  await waitFor(() => expect(che.result.current.captions).toMatchObject([{ text: 'And now? (sw)', name: 'Awa' }]));
  expect(texts()).toEqual([]);
});

test('words that the phone recognises while it reads a text aloud still reach the others', async () => {
  const enter = openRoom();
  const awa = join(enter('Awa'), 'en');
  const bih = join(enter('Bih'), 'fr');
  for (const { result } of [awa, bih]) await act(async () => result.current.toggle());
  await phoneHears('Long story');
  await waitFor(() => expect(phone.isPaused).toBe(true));
  await phoneHears('My answer');
  await waitFor(() => expect(bih.result.current.captions.at(-1)?.text).toBe('My answer (fr)'));
});

function turnInterpreterOff() {
  const refusal = { data: null, error: { context: { status: 503 } } };
  // The client creates a new `functions` object for each access, so the spy needs the prototype.
  const functions: typeof supabase.functions = Object.getPrototypeOf(supabase.functions);
  return jest.spyOn(functions, 'invoke').mockResolvedValue(refusal as never);
}

test('without the interpreter service the phone itself transcribes speech', async () => {
  const asked = turnInterpreterOff();
  const enter = openRoom();
  const awa = join(enter('Awa'), 'en', { ...START, callId: 'call' });
  const bih = join(enter('Bih'), 'fr');
  await act(async () => awa.result.current.toggle());
  await waitFor(() => expect(asked).toHaveBeenCalledTimes(1));
  await waitFor(() => expect(phone.listeners.size).toBe(1));
  await phoneHears('Hello');
  await waitFor(() => expect(bih.result.current.captions).toMatchObject([{ text: 'Hello (fr)' }]));
  expect(awa.result.current).toMatchObject({ cloud: false, problem: null });
});

test('people with the same language are promised no translation, which the service would not make', async () => {
  phone.canCaption = false;
  const enter = openRoom();
  const awa = join(enter('Awa'), 'en', { ...START, callId: 'call' });
  const bih = join(enter('Bih'), 'en');
  await act(async () => awa.result.current.toggle());
  await waitFor(() => expect(bih.result.current).toMatchObject({ startedBy: 'Awa', on: false }));
});

test('nobody is promised a translation that neither the service nor the phone can provide', async () => {
  turnInterpreterOff();
  phone.canCaption = false;
  const enter = openRoom();
  const awa = join(enter('Awa'), 'en', { ...START, callId: 'call' });
  const bih = join(enter('Bih'), 'fr');
  await act(async () => awa.result.current.toggle());
  await waitFor(() => expect(awa.result.current.problem).toBe('unsupported'));
  await waitFor(() => expect(bih.result.current).toMatchObject({ startedBy: 'Awa', on: false }));
  const che = join(enter('Che'), 'sw');
  await act(async () => {});
  expect(che.result.current).toMatchObject({ startedBy: null, on: false });
});
