import { person } from '../../tests/support/testPeople';
import { network, until } from '../../tests/support/testPhone';
import type { Message } from './types';

const more = () => ({
  account: require('@/foundation/stores/account') as typeof import('@/foundation/stores/account'),
  signOut: require('@/session/signOut') as typeof import('@/session/signOut'),
  live: require('./liveShares') as typeof import('./liveShares'),
  outbox: require('./outbox/outbox') as typeof import('./outbox/outbox'),
  positions: require('../../modules/ruzu-call/livePosition') as typeof import('../../modules/ruzu-call/livePosition'),
});

/** The simulated position of the phone, and the callbacks that watch it. */
const coords = { latitude: 4.05, longitude: 9.7 };
const watching = new Set<(position: { coords: typeof coords }) => void>();

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation();
  watching.clear();
  const geolocation = {
    watchPosition(onMove: (position: { coords: typeof coords }) => void) {
      watching.add(onMove);
      setTimeout(() => onMove({ coords }));
      return onMove;
    },
    clearWatch: (watch: (position: { coords: typeof coords }) => void) => watching.delete(watch),
  };
  Object.defineProperty(navigator, 'geolocation', { value: geolocation, configurable: true });
});

async function share() {
  const [awa, ben] = [await person('Awa', { more }), await person('Ben', { more })];
  awa.account.setActiveUid(awa.id);
  await awa.outbox.startOutbox();
  const conv = await awa.chats.startChat(ben.id);
  const secrets = awa.live.newLiveShare(900, Date.now());
  const message: Message = {
    id: crypto.randomUUID(),
    conversation_id: conv,
    sender_id: awa.id,
    kind: 'location',
    body: '4.000000,9.000000',
    created_at: new Date().toISOString(),
    meta: { live: { key: secrets.key, until: secrets.until } },
  };
  const send = () => {
    awa.live.whenSentStartLive(message.id, secrets, 'Ben');
    return awa.outbox.enqueue(message);
  };
  const row = async () => (await ben.messages.loadLive(conv))[0];
  return { awa, ben, conv, message, send, row };
}

test('Others can follow a live location until it is stopped, and the backend cannot read it', async () => {
  const { awa, ben, conv, message, send, row } = await share();
  await send();
  const { enc } = await until(async () => {
    const found = await row();
    return found?.enc ? found : false;
  });
  const [received] = await ben.messages.loadMessages(conv);
  const key = received!.meta!.live!.key;
  expect(await ben.positions.unlockLive(key, message.id, enc)).toEqual({ lat: 4.05, lng: 9.7 });
  expect(await ben.positions.unlockLive(key, crypto.randomUUID(), enc)).toBeNull();

  await awa.live.stopLive(message.id);
  expect([(await row())!.stopped, watching.size]).toEqual([true, 0]);
});

test('A live location that is stopped before the backend has started it never starts', async () => {
  const early = await share();
  network.setOnline(false);
  await early.send();
  await early.awa.live.stopLive(early.message.id);
  network.setOnline(true);
  expect(await until(early.row)).toMatchObject({ stopped: true, enc: null });

  const late = await share();
  let asked = false;
  network.disturb((address) => {
    if (!address.includes('live_start')) return undefined;
    asked = true;
    return 'unsent';
  });
  await late.send();
  await until(async () => asked);
  network.disturb();
  await late.awa.live.stopLive(late.message.id);
  await late.awa.live.resumeLiveStarts();
  expect([await late.row(), watching.size]).toMatchObject([{ stopped: true, enc: null }, 0]);
});

test('Stopping a live location without a network does not fail if the account changes meanwhile', async () => {
  const { awa, message, send, row } = await share();
  await send();
  await until(async () => (await row())?.enc);
  network.disturb((address) => {
    if (!address.includes('live_stop')) return undefined;
    awa.account.setActiveUid(null);
    return 'unsent';
  });
  await awa.live.stopLive(message.id);
  expect(watching.size).toBe(0);
});

test('Signing out stops all live locations, and the device stops tracking its position', async () => {
  const { awa, send, row } = await share();
  await send();
  await until(async () => (await row())?.enc);
  await awa.signOut.signOut();
  expect([(await row())!.stopped, watching.size]).toEqual([true, 0]);
});
