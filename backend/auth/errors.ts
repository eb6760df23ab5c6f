import { json } from '../http.ts';

/** An answer that says no, with the code by which the client library tells one reason from another. */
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

/** The header makes the client read `code`. */
export const errorAnswer = ({ status, code, message, more }: AuthError) =>
  json(status, { code, message, ...more }, { 'x-supabase-api-version': '2024-01-01' });
