/** Reads the functions' settings, both in Node and on the hosted runtime. An empty value counts as not set. */
interface Runtime {
  Deno?: { env: { get(name: string): string | undefined } };
  process?: { env: Record<string, string | undefined> };
}

export function env(name: string): string | undefined {
  const runtime = globalThis as unknown as Runtime;
  return (runtime.Deno ? runtime.Deno.env.get(name) : runtime.process?.env[name]) || undefined;
}

export function requiredEnv(name: string): string {
  const value = env(name);
  if (!value) throw new Error(`${name} is not set`);
  return value;
}
