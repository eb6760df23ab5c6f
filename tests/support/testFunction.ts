/** Mocks the backend's functions. The test decides when and how each call is answered. */
import { supabase } from '@/foundation/backend/backend';

interface Asked {
  body: Record<string, unknown>;
  answer(data: object): void;
  refuse(error: string): void;
}

/** Pending and answered calls, newest first. */
export const asked: Asked[] = [];

const functions: typeof supabase.functions = Object.getPrototypeOf(supabase.functions);
jest.spyOn(functions, 'invoke').mockImplementation(
  (_, options) =>
    new Promise((resolve) => {
      asked.unshift({
        body: options!.body as Asked['body'],
        answer: (data) => resolve({ data, error: null }),
        refuse: (error) => resolve({ data: null, error: { context: new Response(JSON.stringify({ error })) } }),
      });
    }),
);
