/** Turns shared content into messages. */
import type { Draft } from '@/messaging/outbox/outbox';
import type { SharedFile, SharedIn } from './sharedIn';

/** A shared file that has been copied to the app's cache. */
export interface ReadyFile extends SharedFile {
  size: number;
  /** The preview picture of a video, if one could be made. */
  still?: { uri: string; width: number; height: number };
  /** The length of a video, if it could be read. */
  durationMs?: number;
}

type ReadyShare = Pick<SharedIn, 'text'> & { files: readonly ReadyFile[] };

/** The time between the messages of two chats in ms. Within a chat, messages are one millisecond apart. */
const CHAT_STEP_MS = 100;

/** SVG pictures are sent as files, because phones can't turn them into photos. */
export const kindOf = ({ mime }: Pick<SharedFile, 'mime'>): 'image' | 'video' | 'file' =>
  /^image\/(?!svg)/.test(mime) ? 'image' : mime.startsWith('video/') ? 'video' : 'file';

/** The text comes first, then the files in their order, for one chat after the other. */
export function sharedCopies(
  { text, files }: ReadyShare,
  chats: readonly string[],
  { now, newId }: { now: number; newId: () => string },
): Draft[] {
  const contents = [...(text ? [{ kind: 'text' as const, body: text }] : []), ...files.map(contentOf)];
  return chats.flatMap((conversation_id, chat) =>
    contents.map((content, index) => ({
      id: newId(),
      conversation_id,
      created_at: new Date(now + chat * CHAT_STEP_MS + index).toISOString(),
      ...content,
    })),
  );
}

function contentOf(file: ReadyFile): Pick<Draft, 'kind' | 'body'> & Partial<Draft> {
  const { uri: localUri, name, mime, size, still, durationMs } = file;
  const kind = kindOf(file);
  switch (kind) {
    case 'image':
      return { kind, body: '', localUri, width: 0, height: 0, ...(mime === 'image/gif' && { meta: { gif: true } }) };
    case 'video': {
      const { uri: localThumb, width = 0, height = 0 } = still ?? {};
      return { kind, body: '', localUri, localThumb, width, height, duration_ms: durationMs || null, meta: { size } };
    }
    case 'file':
      return { kind, body: '', localUri, meta: { name, size, mime } };
  }
}
