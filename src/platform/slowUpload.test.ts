import { files } from './files';

test('an upload ends once the network has swallowed it, but not while a slow network may still be sending', async () => {
  const file = files.join(files.cacheFolder, 'photo.jpg');
  await files.writeBytes(file, new Uint8Array(300));
  const request = new XMLHttpRequest();
  const sent = new Promise<void>((resolve) => jest.spyOn(request, 'send').mockImplementation(() => resolve()));
  jest.spyOn(globalThis, 'XMLHttpRequest').mockReturnValue(request);
  jest.useFakeTimers();
  const abort = jest.spyOn(request, 'abort').mockImplementation(() => void request.dispatchEvent(new Event('abort')));

  const upload = files.upload(file, 'https://files.example/photo');
  const ended = expect(upload).rejects.toThrow('Network request failed');
  await sent;
  for (const loaded of [100, 200, 300]) {
    jest.advanceTimersByTime(120_000);
    request.upload.dispatchEvent(new ProgressEvent('progress', { loaded, total: 300 }));
  }
  expect(abort).not.toHaveBeenCalled();
  jest.advanceTimersByTime(300_000);
  await ended;
});
