import { build } from 'esbuild';

/** Bundles app code for a page of its own in a real browser; what the entry exports is there as `facilities`. */
export async function pageScript(entry: string): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [entry],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'facilities',
    alias: { '@': `${process.cwd()}/src`, 'react-native': 'react-native-web' },
    resolveExtensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.web.js', '.js'],
    // The other languages are most of what the app's code weighs, and no script speaks them.
    external: ['./*/pack'],
    define: { 'process.env': '{}', __DEV__: 'false', global: 'globalThis' },
  });
  return outputFiles[0]!.text;
}
