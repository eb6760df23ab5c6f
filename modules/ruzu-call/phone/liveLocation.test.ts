/*
 * Takes a live share from its start to its end between two test people, with a map in place of the
 * phone's location service. Awa sends a location message and starts the share, and each call of
 * hear delivers positions as the background task would. Ben decrypts the stored row, which shows
 * what a recipient gets. The preferences are flushed before the restart, because the new run
 * continues from what was stored.
 */
import { person } from '../../../tests/support/testPeople';

/** The positions that the app follows, with the notification shown meanwhile. */
const mockFollowed = new Map<string, { foregroundService: { notificationBody: string } }>();
jest.mock('expo-location', () => ({
  Accuracy: {},
  startLocationUpdatesAsync: async (task: string, options: never) => void mockFollowed.set(task, options),
  stopLocationUpdatesAsync: async (task: string) => void mockFollowed.delete(task),
  hasStartedLocationUpdatesAsync: async (task: string) => mockFollowed.has(task),
}));
// Tests load the browser's module by default, which would continue the same shares.
jest.mock('../index', () => ({ nativeModule: jest.requireActual('./liveLocation').liveLocation }));

const more = () => ({
  live: require('./liveLocation') as typeof import('./liveLocation'),
  texts: require('./phoneTexts') as typeof import('./phoneTexts'),
  prefs: require('@/foundation/stores/prefs') as typeof import('@/foundation/stores/prefs'),
  appState: (require('@/platform/appState') as typeof import('@/platform/appState')).appState,
  positions: require('../livePosition') as typeof import('../livePosition'),
  shares: require('@/messaging/liveShares') as typeof import('@/messaging/liveShares'),
  bytes: require('@/foundation/text/bytes') as typeof import('@/foundation/text/bytes'),
  crypt: (require('@/platform/crypto') as typeof import('@/platform/crypto')).crypt,
});

/**
 * Two positions in one delivery. Only the last counts, so a latitude of 1 in a result would mean
 * that the first was taken.
 */
const at = (latitude: number) => ({
  locations: [{ coords: { latitude: 1, longitude: 1 } }, { coords: { latitude, longitude: 9.7 } }],
});
/**
 * Starting a share doesn't return the promise of the tracking change. A timer fires after the
 * pending promise steps, so the mock has been called by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('A phone in the background keeps sharing its position until the share ends, even after a restart of the script', async () => {
  let [awa, ben] = [await person('Awa', { more }), await person('Ben', { more })];
  const conv = await awa.chats.startChat(ben.id);
  const [id, share] = [crypto.randomUUID(), awa.shares.newLiveShare(900, Date.now())];
  await awa.messages.sendMessage({ id, conversation_id: conv, kind: 'location', body: '4.000000,9.000000' });
  // The backend gets only the hash of the token here. The token itself is needed later to stop the
  // share.
  await awa.messages.liveStart(id, awa.bytes.toHex(await awa.crypt.sha256(awa.bytes.utf8(share.token))), 900);
  const seen = async () => {
    const [row] = await ben.messages.loadLive(conv);
    return ben.positions.unlockLive(share.key, id, row!.enc);
  };

  awa.texts.setPhoneTexts({ ...awa.texts.phoneTexts(), liveUntil: (time) => `until ${time}` });
  awa.live.liveLocation.startLiveLocation!(id, share.token, share.key, share.until, 'Ben');
  await settled();
  expect(mockFollowed.get('RuzuLive')!.foregroundService.notificationBody).toBe(`until ${share.until}`);
  await awa.live.hear(at(4.05));
  expect(await seen()).toEqual({ lat: 4.05, lng: 9.7 });

  awa.prefs.flushPrefs();
  awa = await awa.restart();
  // In the background no tracking can be started, so the entry that remains in the map comes from
  // before the restart.
  awa.appState.appPhase = () => 'background';
  await awa.live.hear(at(4.06));
  expect([await seen(), awa.live.liveLocation.liveShares!(), mockFollowed.size]).toEqual([
    { lat: 4.06, lng: 9.7 },
    [id],
    1,
  ]);

  // Stopped on another device, which this one doesn't know yet.
  await awa.messages.liveStop(id, share.token);
  // One minute is well within the 900 seconds of the share, so it ends because of the stop and not
  // because its time is up.
  const after = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  await awa.live.hear(at(4.07));
  after.mockRestore();
  expect([await seen(), awa.live.liveLocation.liveShares!(), mockFollowed.size]).toEqual([
    { lat: 4.06, lng: 9.7 },
    [],
    0,
  ]);
});
