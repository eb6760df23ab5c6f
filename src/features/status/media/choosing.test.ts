import { MEDIA_DEFAULTS } from '@/media/limits';
import type { MediaItem } from '@/media/pick';
import { fitting } from './choosing';

const MB = 1_048_576;
const photo: MediaItem = { kind: 'image', uri: 'photo' };
const gif: MediaItem = { kind: 'image', uri: 'gif', gif: true, size: 17 * MB };
const film: MediaItem = { kind: 'video', uri: 'film', durationMs: 61_000, size: 60 * MB };
const long: MediaItem = { kind: 'video', uri: 'long', durationMs: 62_000, size: MB };
const longer: MediaItem = { ...long, uri: 'longer' };
const phone = { canCompress: true, canSplit: true, canTrim: true };
const browser = { canCompress: false, canSplit: true, canTrim: false };

test.each([
  ['what fits, files left out', [photo, { kind: 'file', uri: 'file' }, film], phone, 'photo film', ''],
  ['a large moving picture is refused', [gif, photo], phone, 'photo', 'fileTooBig'],
  ['long films are cut, one after the other', [long, photo, longer], phone, 'cut long, photo', ''],
  ['without a way to cut them they are refused', [long, photo], browser, 'photo', 'statusVideoTooLong'],
  ['without a way to shrink them, large ones too', [film], browser, '', 'fileTooBig'],
] as const)('%s', async (_, items, device, fits, refused) => {
  // The user closes the trimmer for the second film.
  const trim = async (video: MediaItem, maxMs: number) =>
    video === long ? { ...video, uri: 'cut long,', durationMs: maxMs } : null;
  const result = await fitting(items as readonly MediaItem[], trim, MEDIA_DEFAULTS, device);
  expect(result.fits.map(({ uri }) => uri).join(' ')).toBe(fits);
  expect(result.refused.map(({ why }) => why).join(' ')).toBe(refused);
});
