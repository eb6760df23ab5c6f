/** Repairs the bundler's `import()`. Browser only. */

/**
 * `import()` first looks for the module among those that have run. That alone would load the later script at once. This
 * is for modules that need nothing of it.
 */
export function importAlone<T>(load: () => T): T {
  const { nativeRequire } = globalThis as { nativeRequire?: unknown };
  Object.assign(globalThis, { nativeRequire: undefined });
  try {
    return load();
  } finally {
    Object.assign(globalThis, { nativeRequire });
  }
}

/** On a slow network the first request may still succeed. Running a script twice does no harm. */
const SCRIPT_REPEATED_AFTER_MS = 30_000;

/**
 * `import()` runs a captive portal's page as a script, notices no error, and never loads that script again. It only asks
 * for scripts whose modules are missing. So a script that is asked for after it ran gets another address. The same helps
 * when the network has lost the request, for which `import()` would wait forever.
 */
export function repeatWrongScripts(): void {
  const bundler = globalThis as unknown as { __loadBundleAsync(path: string): Promise<void> };
  const load = bundler.__loadBundleAsync;
  const runs = new Map<string, number>();
  const run = (path: string, before: number): Promise<void> => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const again = new Promise<void>((resolve) => {
      timer = setTimeout(() => resolve(run(path, before + 1)), SCRIPT_REPEATED_AFTER_MS);
    });
    return Promise.race([load(before ? `${path}?${before}` : path), again]).finally(() => clearTimeout(timer));
  };
  bundler.__loadBundleAsync = async (path) => {
    const before = runs.get(path) ?? 0;
    await run(path, before);
    runs.set(path, before + 1);
  };
}
