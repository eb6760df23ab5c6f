/**
 * A picture of a few dots that travels inside its message. Seen large and blurred, it holds the place of a photo that is
 * still on its way or waits for a tap.
 */
import { toBase64 } from '@/foundation/text/bytes';
import { files } from '@/platform/files';
import { imageTools } from '@/platform/imageTools';

const DOTS = { side: 20, quality: 0.5 };
/** Far above what is made here, far below what would weigh on a chat. */
const LONGEST = 4000;

/** Base64 of a JPEG. A message goes without it rather than not at all. */
export async function tinyPicture(uri: string | undefined): Promise<string | undefined> {
  if (!uri) return undefined;
  try {
    const made = await imageTools.toJpeg(uri, DOTS);
    const text = toBase64(await files.readBytes(made.uri));
    if (made.uri.startsWith('file:')) files.remove(made.uri).catch(() => {});
    return text.length <= LONGEST ? text : undefined;
  } catch {
    return undefined;
  }
}

/** The address of one that came with a message; null for anything else, which could be an address outside. */
export const tinyPictureUri = (text: unknown): string | null =>
  typeof text === 'string' && text.length <= LONGEST && /^[A-Za-z0-9+/]+=*$/.test(text)
    ? `data:image/jpeg;base64,${text}`
    : null;
