import type { NativeModule } from '../../../modules/ruzu-call/operations';
import type { RuzuCall as Bridge } from './companion';

let mockModule: NativeModule | null;
jest.mock('../../../modules/ruzu-call', () => ({ nativeModule: mockModule }));

function bridgeTo(module: NativeModule | null): typeof Bridge {
  mockModule = module;
  jest.resetModules();
  return require('./companion').RuzuCall;
}

test('without the module every call returns its fallback', async () => {
  const bridge = bridgeTo(null);
  expect([bridge.available, bridge.canTrimVideo, bridge.canRing]).toEqual([false, false, false]);
  expect([bridge.phoneStatus(), bridge.takePendingReplies(), bridge.pushCaps()]).toEqual([null, '[]', []]);
  expect([bridge.canDrawOverlays(), bridge.getEchoSoftware(), bridge.canTranscribe()]).toEqual([true, true, false]);
  expect(bridge.setOpenChat('chat')).toBeUndefined();
  expect(() => bridge.onIncomingCall(() => {}).remove()).not.toThrow();
  await expect(bridge.encryptFile('a', 'b', 'key')).rejects.toThrow('not available');
  await expect(bridge.translate('hello', 'fr', true)).rejects.toMatchObject({ code: 'E_UNSUPPORTED' });
  await expect(bridge.downloadTranslation('fr', false)).resolves.toBe(false);
});

test('a call that an older module lacks, or that fails, returns its fallback', async () => {
  const broken = () => {
    throw new Error('native failure');
  };
  const bridge = bridgeTo({
    splitFile: async (source, folder, bytes) => [`${folder}/${source}/${bytes}`],
    joinFiles: async () => broken(),
    linkBandwidthKbps: () => -5,
    pushCaps: () => 'calls' as never,
    setBackgroundBlur: broken,
    getFullScreenCalls: broken,
    setSeen: (async () => broken()) as never,
  });
  expect([bridge.available, bridge.canTrimVideo]).toEqual([true, false]);
  await expect(bridge.splitFile('film', 'parts', 16)).resolves.toEqual(['parts/film/16']);
  await expect(bridge.joinFiles([], 'film')).rejects.toThrow('native failure');
  await expect(bridge.trimVideo('a', 'b', 1, 1, 0, 0, 1)).rejects.toThrow('not available');
  expect([bridge.linkBandwidthKbps(), bridge.pushCaps(), bridge.setBackgroundBlur(true)]).toEqual([0, [], false]);
  expect([bridge.getFullScreenCalls(), bridge.setSeen('chat', 1)]).toEqual([true, undefined]);
});
