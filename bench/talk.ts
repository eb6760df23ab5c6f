/** Fills chats with test messages. Runs in the page of a chat member. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { newId } from '@/foundation/text/ids';
import { session } from '@/session/sessionState';
import { newGroup, write } from '../e2e/writer';

const AT_ONCE = 100;
const PHOTO_SIDE = 512;
const SENT_SIDE = 1600;
const WORDS =
  'demain le marché ferme à midi et on se retrouve chez toi pour manger du poisson braisé avec la famille'.split(' ');

/** Three to thirty words, always the same ones for the same number. */
const words = (i: number) =>
  Array.from({ length: 3 + ((i * i) % 28) }, (_, at) => WORDS[(i * 7 + at * at) % WORDS.length]).join(' ');

export async function fill(conv: string, count: number): Promise<void> {
  for (let from = 1; from <= count; from += AT_ONCE) {
    const size = Math.min(AT_ONCE, count - from + 1);
    await write(
      conv,
      Array.from({ length: size }, (_, i) => `${from + i}: ${words(from + i)}`),
    );
  }
}

/** Draws and uploads a striped photo. Returns its path. */
async function storePhoto(bucket: string, folder: string, hue: number, side = PHOTO_SIDE): Promise<string> {
  const canvas = new OffscreenCanvas(side, side);
  const pen = canvas.getContext('2d')!;
  for (let stripe = 0; stripe < side; stripe += 8) {
    pen.fillStyle = `hsl(${hue + stripe} 60% 55%)`;
    pen.fillRect(stripe, 0, 8, side);
  }
  const path = `${folder}/${crypto.randomUUID()}.jpg`;
  const { error } = await supabase.storage
    .from(bucket)
    .upload(path, await canvas.convertToBlob({ type: 'image/jpeg' }));
  if (error) throw error;
  return path;
}

async function givePhoto(group: string, hue: number): Promise<void> {
  await callProcedure('set_group_photo', { conv: group, path: await storePhoto('avatars', `g/${group}`, hue) });
}

/** Sends photos of the usual size. They repeat after a hundred, so that fewer files are uploaded. */
export async function sharePhotos(conv: string, count: number): Promise<void> {
  const paths: string[] = [];
  for (let i = 0; i < AT_ONCE; i++) paths.push(await storePhoto('chat-media', conv, 7 * i, SENT_SIDE));
  for (let sent = 0; sent < count; sent += AT_ONCE) {
    const photo = { conversation_id: conv, kind: 'image', body: '', width: SENT_SIDE, height: SENT_SIDE };
    await supabase
      .from('messages')
      .insert(paths.map((media_path) => ({ ...photo, id: newId(), media_path })))
      .throwOnError();
  }
}

/**
 * Creates groups with the other members of a chat and writes a message in each. Every `photoEvery`-th group gets a
 * photo.
 */
export async function makeGroups(conv: string, count: number, photoEvery = Number.POSITIVE_INFINITY): Promise<void> {
  const members = await callProcedure<{ user_id: string }[]>('e2e_member_keys', { conv });
  const ids = members.map(({ user_id }) => user_id).filter((id) => id !== session.get().user!.id);
  // Strangers can add somebody only to a few groups a day.
  await write(conv, ['Hello']);
  for (let i = 1; i <= count; i++) {
    const group = await newGroup(`Group ${i}`, ids);
    if (i % photoEvery === 0) await givePhoto(group, i);
    await write(group, [words(i)]);
  }
}
