import { build } from 'esbuild';

/** Bundles app code to run in a blank page of a real browser. The page gets the entry's exports as `facilities`. */
export async function pageScript(entry: string): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [entry],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'facilities',
    alias: { '@': `${process.cwd()}/src`, 'react-native': 'react-native-web' },
    resolveExtensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.web.js', '.js'],
    // Leaves out all languages except English: they make up most of the code, and no test script needs them.
    external: ['./*/pack'],
    define: { 'process.env': '{}', __DEV__: 'false', global: 'globalThis' },
  });
  return outputFiles[0]!.text;
}
