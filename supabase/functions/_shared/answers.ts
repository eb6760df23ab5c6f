/** Shared by all functions: CORS headers, JSON requests and responses, and refusals with an error code. */

/** Ends a function with an HTTP status and an error code for the app. */
export class Refusal extends Error {
  readonly status: number;
  constructor(status: number, word: string) {
    super(word);
    this.status = status;
  }
}

type Body = Record<string, unknown>;

const cors = (req: Request): Record<string, string> => ({
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'POST, OPTIONS',
  'Access-Control-Allow-Headers':
    req.headers.get('access-control-request-headers') ?? 'authorization, apikey, content-type',
  'Access-Control-Expose-Headers': 'Date',
});

export function handler(act: (body: Body, req: Request) => Promise<Body>): { fetch(req: Request): Promise<Response> } {
  return {
    async fetch(req) {
      const answer = (status: number, body: Body) => Response.json(body, { status, headers: cors(req) });
      if (req.method === 'OPTIONS') return new Response(null, { status: 204, headers: cors(req) });
      if (req.method !== 'POST') return answer(405, { error: 'method' });
      try {
        const body: unknown = await req.json().catch(() => null);
        if (!body || typeof body !== 'object' || Array.isArray(body)) throw new Refusal(400, 'bad_request');
        return answer(200, await act(body as Body, req));
      } catch (error) {
        if (error instanceof Refusal) return answer(error.status, { error: error.message });
        console.error(error);
        return answer(500, { error: 'failed' });
      }
    },
  };
}

/** Returns a text field of the request. Throws a Refusal unless it has this form. */
export function field(body: Body, name: string, form: RegExp): string {
  const value = body[name];
  if (typeof value !== 'string' || !form.test(value)) throw new Refusal(400, `bad_${name}`);
  return value;
}

export const PHONE = /^\+[1-9][0-9]{5,14}$/;
export const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/**
 * The caller's IP address, as reported by the server in front of the functions, or null. The hosted service only adds
 * to `x-forwarded-for`, so the caller may have made up the first entry.
 */
export const address = (req: Request): string | null =>
  (req.headers.get('cf-connecting-ip') ?? req.headers.get('x-forwarded-for')?.split(',')[0])?.trim().slice(0, 45) ||
  null;
