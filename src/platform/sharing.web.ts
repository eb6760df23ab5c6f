import { readable } from './browserFiles';
import type { Sharing } from './types';

async function fileAt(uri: string, { name, mime }: { name: string; mime: string }): Promise<File> {
  const blob = await readable(uri);
  if (!blob) throw new Error('There is no such file');
  return new File([blob], name, { type: mime });
}

export function download(file: File) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  // The browser reads it in its own time.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

export const sharing: Sharing = {
  canShare: () => !!navigator.canShare?.({ files: [new File([''], 'photo.jpg', { type: 'image/jpeg' })] }),

  async share(uri, what) {
    const file = await fileAt(uri, what);
    try {
      await navigator.share({ files: [file], title: what.title ?? file.name });
    } catch (error) {
      // "AbortError": the person closed the list of apps. Anything else: the browser won't share this one, or no longer so
      // long after the tap.
      if ((error as Error).name !== 'AbortError') download(file);
    }
  },

  open: async (uri, what) => download(await fileAt(uri, what)),

  async saveToGallery(uri, what) {
    download(await fileAt(uri, what));
    return 'shown';
  },
};
