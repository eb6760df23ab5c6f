import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';

const LOG_COST = 14;
const LENGTH = 32;

/** Runs in its own thread, so that it does not block other requests. */
function derive(password: string, salt: Buffer, logCost = LOG_COST): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const options = { N: 2 ** logCost, r: 8, p: 1, maxmem: 256 << 20 };
    scrypt(password, salt, LENGTH, options, (error, key) => (error ? reject(error) : resolve(key)));
  });
}

/** Stores the cost with the hash, so that new passwords can get a higher one. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt);
  return ['scrypt', LOG_COST, salt.toString('base64url'), key.toString('base64url')].join('$');
}

/**
 * An unknown account (`stored` is null) takes as long as a wrong password, so the response time does not reveal who has
 * an account.
 */
export async function checkPassword(password: string, stored: string | null): Promise<boolean> {
  const [kind, logCost, salt, key] = stored?.split('$') ?? [];
  if (kind !== 'scrypt' || !salt || !key) {
    await derive(password, randomBytes(16));
    return false;
  }
  return timingSafeEqual(
    await derive(password, Buffer.from(salt, 'base64url'), Number(logCost)),
    Buffer.from(key, 'base64url'),
  );
}
