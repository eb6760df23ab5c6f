import { isLocked } from '@/keys/envelopeFormat';
import { mySupportKey, openWithSupportKey, prepareSupportOpen } from '@/keys/supportKey';
import type { Transcript } from './marketService';

/** Opens what is locked with the support key on this device; `locked` stands for what stays closed. */
export async function openTranscript(
  stored: Transcript,
  conv: string,
  uid: string,
  locked: string,
): Promise<Transcript> {
  const key = await mySupportKey(uid);
  if (key) {
    const bodies = stored.messages.flatMap(({ body, before }) => [body, ...(before ?? []).map((old) => old.body)]);
    // Whose keys are missing stays closed, the rest opens.
    await prepareSupportOpen(bodies).catch(() => {});
  }
  const open = async (body: string, sender: string) => {
    if (!isLocked(body)) return body;
    return (key && (await openWithSupportKey(body, conv, sender, key))?.b) ?? locked;
  };
  const messages = await Promise.all(
    stored.messages.map(async ({ body, before, ...message }) => ({
      ...message,
      body: await open(body, message.sender),
      // An earlier version is by the sender of its message.
      before: await Promise.all((before ?? []).map(async (old) => ({ body: await open(old.body, message.sender) }))),
    })),
  );
  return { ...stored, messages };
}
