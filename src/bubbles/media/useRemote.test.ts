import { renderHook, waitFor } from '@testing-library/react';
import * as mediaFiles from './mediaFiles';
import { useMediaFile } from './useRemote';

test('While the next picture of a message loads, only one from this device stays on the screen', async () => {
  const load = jest.spyOn(mediaFiles, 'mediaUrlOf').mockImplementation(async ({ local, path }) => local ?? path!);
  const file: mediaFiles.MediaFile = { id: 'm', path: 'chat/photo.jpg', ext: 'jpg' };
  const { result, rerender } = renderHook((now: typeof file) => useMediaFile(now, true), {
    initialProps: file,
  });
  await waitFor(() => expect(result.current.url).toBe(file.path));
  load.mockReturnValue(new Promise(() => {}));
  rerender({ ...file, local: 'file:photo' });
  expect(result.current.url).toBe(file.path);
  // Now it belongs to an encrypted message. The first picture may have been the backend's own.
  rerender({ ...file, key: 'of the sender' });
  expect(result.current.url).toBe('');
});
