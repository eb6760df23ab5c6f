/**
 * How a computer gets an account from the phone. The computer shows a code with the fingerprint of a fresh key; the phone
 * checks the key against it and seals the account's secrets for that key. The backend, which carries them, can't open them.
 */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { fromBase64, fromUtf8, toBase64, toHex, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { labelled, open, seal } from '@/keys/sealing';
import { crypt } from '@/platform/crypto';
import { device } from '@/platform/device';
import type { RawKeyPair } from '@/platform/types';
import type { LinkSecrets } from './linkedComputers';
import { randomLetters } from './phoneAccounts';

export const LINK_PREFIX = 'ruzuvavi-link:';
const LINK_QR = new RegExp(`^${LINK_PREFIX}([A-Za-z0-9]{24,64})\\.([0-9a-f]{24})$`);
const CODE_LENGTH = 32;
const FINGERPRINT_LENGTH = 24;
const LONGEST_NAME = 80;

export interface LinkQr {
  code: string;
  /** Fingerprint of the computer's public key. */
  fp: string;
}

/** What a computer shows and keeps while it waits. The private key never leaves its memory. */
interface OpenLink extends RawKeyPair {
  code: string;
  /** The text of the QR code. */
  qr: string;
}

/** A computer that waits, as the backend tells the phone of it. */
export interface LinkRequest {
  /** Base64 of the public key. */
  pub: string;
  device_name: string;
  /** It can still be approved. */
  fresh: boolean;
}

export interface LinkedDevice {
  id: string;
  name: string;
  created_at: string;
  last_seen: string;
}

async function fingerprint(pub: Uint8Array): Promise<string> {
  return toHex(await crypt.sha256(pub)).slice(0, FINGERPRINT_LENGTH);
}

/** Both sides come to the same key, each from its own private and the other's public half. */
async function sharedKey(own: RawKeyPair, theirPub: Uint8Array, code: string): Promise<Uint8Array> {
  return crypt.hkdf(await crypt.agree(own, theirPub), utf8(LABELS.linkSalt), utf8(code), 32);
}

// On the computer -----------------------------------------------------------------------------------------------------

/** How the phone will list this computer. */
export const deviceName = (): string => [device.maker || 'Browser', device.model].filter(Boolean).join(' · ');

export async function startLink(name: string): Promise<OpenLink> {
  const code = randomLetters(CODE_LENGTH);
  const pair = await crypt.newKeyPair();
  const request = { code, pub: toBase64(pair.pub), device_name: name.slice(0, LONGEST_NAME) };
  await callProcedure('link_start', request);
  return { ...pair, code, qr: `${LINK_PREFIX}${code}.${await fingerprint(pair.pub)}` };
}

/** Null until the phone has approved. Throws when what came does not open. */
export async function collectLink(link: Pick<OpenLink, 'code' | 'priv' | 'pub'>): Promise<LinkSecrets | null> {
  const answer = await callProcedure<string | null>('link_collect', { code: link.code });
  if (!answer) return null;
  const { epk, n, c } = JSON.parse(answer);
  const key = await sharedKey(link, fromBase64(epk), link.code);
  return JSON.parse(fromUtf8(await open(key, [n, c], labelled(LABELS.link, link.code))));
}

/** Whether the phone still lists this computer; notes that it is in use. */
export const linkedAlive = (dev: string) => callProcedure<boolean>('linked_alive', { dev });

// On the phone --------------------------------------------------------------------------------------------------------

/** Null: the text is something else. */
export function parseLinkQr(text: string): LinkQr | null {
  const [, code, fp] = LINK_QR.exec(text.trim()) ?? [];
  return code && fp ? { code, fp } : null;
}

/** Null: nobody waits with this code. */
export async function linkInfo(code: string): Promise<LinkRequest | null> {
  const [request] = await callProcedure<LinkRequest[]>('link_info', { code });
  return request ?? null;
}

/** Throws "fingerprint", before anything is sent, when the key is not that of the computer that showed the code. */
export async function approveLink(
  { code, fp }: LinkQr,
  request: Pick<LinkRequest, 'pub'>,
  secrets: Omit<LinkSecrets, 'dev'>,
  dev: string,
): Promise<void> {
  const theirPub = fromBase64(request.pub);
  if ((await fingerprint(theirPub)) !== fp) throw new Error('fingerprint');
  const own = await crypt.newKeyPair();
  const key = await sharedKey(own, theirPub, code);
  const [n, c] = await seal(key, utf8(JSON.stringify({ ...secrets, dev })), labelled(LABELS.link, code));
  await callProcedure('link_approve', { code, sealed: JSON.stringify({ epk: toBase64(own.pub), n, c }), dev });
}

/** The one that was used last comes first. */
export async function linkedDevices(): Promise<LinkedDevice[]> {
  const request = supabase.from('linked_devices').select('id, name, created_at, last_seen');
  const { data } = await request.order('last_seen', { ascending: false }).throwOnError();
  return data;
}

/** Ends the computer's session. */
export async function unlinkDevice(id: string): Promise<void> {
  await supabase.from('linked_devices').delete().eq('id', id).throwOnError();
}
