/** A 60-digit code that two people compare to rule out a man-in-the-middle attack. */
import { concat, fromBase64 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { crypt } from '@/platform/crypto';
import { labelled } from './sealing';

/** Digits per displayed group. */
export const GROUP = 5;

async function digitsOf(userId: string, pub: string): Promise<string> {
  const digest = await crypt.sha256(concat(labelled(LABELS.securityCode, userId, ''), fromBase64(pub)));
  let digits = '';
  for (let at = 0; at < 30; at += 5) {
    const number = digest.subarray(at, at + 5).reduce((sum, byte) => sum * 256 + byte, 0);
    digits += String(number % 100_000).padStart(GROUP, '0');
  }
  return digits;
}

/** Gives the same code on both phones, whatever the order of the two people. Public keys are in base64. */
export async function securityCode(idA: string, pubA: string, idB: string, pubB: string): Promise<string> {
  const halves = await Promise.all([digitsOf(idA, pubA), digitsOf(idB, pubB)]);
  return (idA < idB ? halves : halves.reverse()).join('');
}
