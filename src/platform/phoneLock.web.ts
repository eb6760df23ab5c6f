/**
 * A page can't verify the user itself, but the system's passkeys can. Each secret is stored encrypted with a key that
 * its own passkey derives, and that takes a fingerprint, a face or the system's PIN.
 */
import { createTable } from './browserTable';
import type { PhoneLock } from './types';

type Bytes = Uint8Array<ArrayBuffer>;
interface Guarded {
  /** Identifies the passkey. */
  id: Bytes;
  nonce: Bytes;
  sealed: ArrayBuffer;
}

const rows = createTable<Guarded>('guarded', 'strict');
const random = (length: number): Bytes => crypto.getRandomValues(new Uint8Array(length));
const encoder = new TextEncoder();
/** The input from which the passkey derives the key. It must be the same each time, but need not be secret. */
const extensions = { prf: { eval: { first: encoder.encode('ruzuvavi.phoneLock') } } };

/** Browsers refuse passkeys on pages without a host name. */
const hasHostName = typeof location !== 'undefined' && !/^[\d.]+$|^\[/.test(location.hostname);
let canVerify = false;
if (hasHostName && typeof PublicKeyCredential !== 'undefined') {
  PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable().then(
    (answer) => {
      canVerify = answer;
    },
    () => {},
  );
}

const secretOf = (credential: Credential | null) =>
  (credential as PublicKeyCredential).getClientExtensionResults().prf?.results?.first;

async function askPasskey(id: Bytes) {
  const allowCredentials: PublicKeyCredentialDescriptor[] = [{ type: 'public-key', id, transports: ['internal'] }];
  const question = { challenge: random(32), allowCredentials, userVerification: 'required', extensions } as const;
  return secretOf(await navigator.credentials.get({ publicKey: question }));
}

async function keyFrom(secret: BufferSource | undefined): Promise<CryptoKey> {
  if (!secret) throw new Error('The passkeys of this system keep no secrets');
  return crypto.subtle.importKey('raw', secret, 'AES-GCM', false, ['encrypt', 'decrypt']);
}

export const phoneLock: PhoneLock = {
  exists: false,
  canAsk: async () => false,
  hasBiometrics: async () => false,
  ask: async () => false,
  canGuard: () => canVerify,
  async keep(name, secret) {
    const made = (await navigator.credentials.create({
      publicKey: {
        challenge: random(32),
        rp: { name: 'Ruzuvavi' },
        // The system lists the passkey by the last part of the name, such as a phone number.
        user: { id: random(16), name: name.slice(name.lastIndexOf('.') + 1), displayName: 'Ruzuvavi' },
        pubKeyCredParams: [
          { type: 'public-key', alg: -7 },
          { type: 'public-key', alg: -257 },
        ],
        authenticatorSelection: { authenticatorAttachment: 'platform', userVerification: 'required' },
        extensions,
      },
    })) as PublicKeyCredential;
    const id = new Uint8Array(made.rawId);
    // Some authenticators return the secret on creation, others only on the next request.
    const key = await keyFrom(secretOf(made) ?? (await askPasskey(id)));
    const nonce = random(12);
    const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv: nonce }, key, encoder.encode(secret));
    await rows.write([[name, { id, nonce, sealed }]]);
  },
  async read(name) {
    const [row] = await rows.get([name]);
    if (!row) return 'missing';
    try {
      const key = await keyFrom(await askPasskey(row.id));
      const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: row.nonce }, key, row.sealed);
      return { secret: new TextDecoder().decode(plain) };
    } catch (error) {
      if ((error as Error).name === 'NotAllowedError') return 'refused';
      throw error;
    }
  },
  remove: (name) => rows.write([[name, undefined]]),
};
