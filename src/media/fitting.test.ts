import { sortOut } from './fitting';
import { MEDIA_DEFAULTS } from './limits';
import type { MediaItem } from './pick';

const MB = 1_048_576;
const photo: MediaItem = { kind: 'image', uri: 'photo' };
const gif: MediaItem = { kind: 'image', uri: 'gif', gif: true, size: 17 * MB };
const film: MediaItem = { kind: 'video', uri: 'film', durationMs: 61_000, size: 60 * MB };
const long: MediaItem = { kind: 'video', uri: 'long', durationMs: 62_000, size: MB };
const longer: MediaItem = { ...long, uri: 'longer' };
const endless: MediaItem = { ...long, uri: 'endless', durationMs: 92_000 };
const phone = { canCompress: true, canSplit: true, canTrim: true };
const browser = { canCompress: false, canSplit: true, canTrim: false };

const file: MediaItem = { kind: 'file', uri: 'file', size: 99 * MB };

test.each([
  ['what fits a status', true, [photo, film], phone, 'photo film', ''],
  ['a large moving picture is refused', true, [gif, photo], phone, 'photo', 'fileTooBig'],
  ['long films are cut, one after the other', true, [long, photo, longer], phone, 'cut long to 60000, photo', ''],
  ['without a way to cut them they are refused', true, [long, photo], browser, 'photo', 'statusVideoTooLong'],
  ['without a way to shrink them, large ones too', true, [film], browser, '', 'fileTooBig'],
  ['a chat takes longer films, and files', false, [long, file], phone, 'long file', ''],
  ['but not endless ones', false, [endless, photo], phone, 'cut endless to 90000, photo', ''],
  ['which a browser refuses', false, [endless, photo], browser, 'photo', 'videoTooLong'],
] as const)('%s', async (_, status, items, device, fits, refused) => {
  // The user closes the trimmer for one film.
  const trim = async (video: MediaItem, maxMs: number) =>
    video === longer ? null : { ...video, uri: `cut ${video.uri} to ${maxMs},`, durationMs: maxMs };
  const result = await sortOut(items as readonly MediaItem[], trim, MEDIA_DEFAULTS, device, status);
  expect(result.fits.map(({ uri }) => uri).join(' ')).toBe(fits);
  expect(result.refused.map(({ why }) => why).join(' ')).toBe(refused);
});
