import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { keyValue } from '@/platform/keyValue';

const connection = Object.assign(new EventTarget(), { type: 'cellular' });
Object.defineProperty(navigator, 'connection', { value: connection });
const mode = require('./dataMode') as typeof import('./dataMode');

const downloads = (network: 'cellular' | 'wifi') => {
  connection.type = network;
  connection.dispatchEvent(new Event('change'));
  return ['image', 'video'].filter((kind) => mode.shouldAutoDownload(kind));
};

test.each([
  ['saver', [], ['image']],
  ['balanced', ['image'], ['image', 'video']],
  ['hd', ['image', 'video'], ['image', 'video']],
] as const)('The mode "%s" automatically downloads only what it promises', async (name, mobile, wifi) => {
  await mode.setDataMode(name);
  expect([mode.dataMode(), downloads('cellular'), downloads('wifi')]).toEqual([name, mobile, wifi]);
  expect(mode.noAutoplay()).toBe(name === 'saver');
});

test('The choices of the user override the mode, and are restored from a backup', async () => {
  await mode.setDataMode('saver');
  writePref('callLowData', '1');
  mode.markOpened('chat/video.mp4');
  downloads('cellular');
  expect(mode.shouldAutoDownload('video', 'chat/video.mp4')).toBe(true);
  mode.setNoAutoplay(false);
  expect(mode.noAutoplay()).toBe(false);

  // A setting of older versions, which only had the saver mode.
  writePref('dataMode', '');
  expect(mode.dataMode()).toBe('saver');
  await mode.setDataMode('balanced');
  expect([readPref('callLowData', ''), readPref('dataSaver', '')]).toEqual(['0', '0']);

  await keyValue.setItem('ruzuvavi.autoDownload', '{"photos":"never"}');
  await onPrefsRestored.run();
  expect(mode.getAutoDownload()).toEqual({ photos: 'never', videos: 'wifi' });
});
