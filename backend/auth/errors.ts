import { json } from '../http.ts';

/** A refused request. The client library distinguishes the reasons by `code`. */
export class AuthError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly more: Record<string, unknown> = {},
  ) {
    super(message);
  }
}

/** The client library only reads `code` if this header is present. */
export const errorAnswer = ({ status, code, message, more }: AuthError) =>
  json(status, { code, message, ...more }, { 'x-supabase-api-version': '2024-01-01' });
