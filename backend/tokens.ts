/** Signed tokens (JWT with HS256): access tokens, links that work without one, and room tokens. */
import { createHmac, timingSafeEqual } from 'node:crypto';

type Content = Record<string, unknown>;

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const decode = (text: string) => JSON.parse(Buffer.from(text, 'base64url').toString()) as Content;
const signatureOf = (text: string, secret: string) => createHmac('sha256', secret).update(text).digest('base64url');

/** Takes the same time wherever the first difference is, so that nobody can guess a secret piece by piece. */
export function isSame(a: string, b: string): boolean {
  const [x, y] = [Buffer.from(a), Buffer.from(b)];
  return x.length === y.length && timingSafeEqual(x, y);
}

export function signToken(content: object, secret: string): string {
  const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(content)}`;
  return `${text}.${signatureOf(text, secret)}`;
}

/** Null if the token is malformed or was signed with another secret. Callers check its times. */
export function readToken(text: string, secret: string): Content | null {
  const [head, content, signature, ...more] = text.split('.');
  if (!head || !content || !signature || more.length) return null;
  if (!isSame(signature, signatureOf(`${head}.${content}`, secret))) return null;
  return decode(head).alg === 'HS256' ? decode(content) : null;
}
