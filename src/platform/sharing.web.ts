import { readBlob } from './browserFiles';
import type { Sharing } from './types';

async function fileAt(uri: string, { name, mime }: { name: string; mime: string }): Promise<File> {
  const blob = await readBlob(uri);
  if (!blob) throw new Error('There is no such file');
  return new File([blob], name, { type: mime });
}

export function download(file: File) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  // The browser reads the file some time after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

export const sharing: Sharing = {
  canShare: () => !!navigator.canShare?.({ files: [new File([''], 'photo.jpg', { type: 'image/jpeg' })] }),

  async share(uri, what) {
    const file = await fileAt(uri, what);
    try {
      await navigator.share({ files: [file], title: what.title ?? file.name });
    } catch (error) {
      // An AbortError means that the user closed the list of apps. Any other error means that the browser can't share
      // this file, or that the tap was too long ago.
      if ((error as Error).name !== 'AbortError') download(file);
    }
  },

  open: async (uri, what) => download(await fileAt(uri, what)),

  async saveToGallery(uri, what) {
    download(await fileAt(uri, what));
    return 'shown';
  },
};
