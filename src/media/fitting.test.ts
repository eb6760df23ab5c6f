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
  ['a large GIF is refused', true, [gif, photo], phone, 'photo', 'fileTooBig'],
  ['long videos are trimmed one after the other', true, [long, photo, longer], phone, 'cut long to 60000, photo', ''],
  ['long videos are refused where they cannot be trimmed', true, [long, photo], browser, 'photo', 'statusVideoTooLong'],
  ['large videos are refused where they cannot be compressed', true, [film], browser, '', 'fileTooBig'],
  ['a chat accepts longer videos, and files', false, [long, file], phone, 'long file', ''],
  ['a chat has a time limit for videos too', false, [endless, photo], phone, 'cut endless to 90000, photo', ''],
  ['a browser refuses videos above that limit', false, [endless, photo], browser, 'photo', 'videoTooLong'],
] as const)('%s', async (_, status, items, device, fits, refused) => {
  // The user closes the trimmer for this video.
  const trim = async (video: MediaItem, maxMs: number) =>
    video === longer ? null : { ...video, uri: `cut ${video.uri} to ${maxMs},`, durationMs: maxMs };
  const result = await sortOut(items as readonly MediaItem[], trim, MEDIA_DEFAULTS, device, status);
  expect(result.fits.map(({ uri }) => uri).join(' ')).toBe(fits);
  expect(result.refused.map(({ why }) => why).join(' ')).toBe(refused);
});
