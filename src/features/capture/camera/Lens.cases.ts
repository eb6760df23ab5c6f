/** A fake camera for tests, whose videos are a few bytes. They can't be decoded, so they have no still frame. */
import { files } from '@/platform/files';
import type { LensHandle } from './Lens';

export const FILM = files.join(files.cacheFolder, 'film.mp4');

export function startFakeCamera(): LensHandle {
  Object.assign(navigator, { permissions: { query: async () => ({ state: 'granted' }) } });
  Object.defineProperty(HTMLMediaElement.prototype, 'src', {
    configurable: true,
    set(this: HTMLMediaElement) {
      queueMicrotask(() => this.dispatchEvent(new Event('error')));
    },
  });
  jest.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  let deliver = () => {};
  return {
    takePicture: async () => ({ uri: 'photo.jpg', width: 40, height: 30 }),
    async film({ maxMs }) {
      await files.writeBytes(FILM, new Uint8Array(9));
      await new Promise<void>((done) => {
        deliver = done;
        setTimeout(done, maxMs);
      });
      return FILM;
    },
    stop: () => setTimeout(() => deliver(), 50),
  };
}
