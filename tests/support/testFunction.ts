/** For tests: the backend's function, which answers when the test says so. */
import { supabase } from '@/foundation/backend/backend';

interface Asked {
  body: Record<string, unknown>;
  answer(data: object): void;
  refuse(error: string): void;
}

/** The latest comes first. */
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
