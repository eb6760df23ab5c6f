import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'esbuild';

/** The packages that a function's deno.json names. The hosted service finds no others. */
function packagesOf(folder: string): string[] {
  const file = join(folder, 'deno.json');
  if (!existsSync(file)) return [];
  const { imports = {} } = JSON.parse(readFileSync(file, 'utf8')) as { imports?: Record<string, string> };
  return Object.keys(imports);
}

/**
 * Bundles a function's sources. Its npm packages are those of the repository. Rejects when the function could not be
 * deployed because its deno.json lacks a package.
 */
export async function bundleFunction(folder: string, name: string): Promise<Uint8Array> {
  const { outputFiles, metafile } = await build({
    entryPoints: [join(folder, name, 'index.ts')],
    bundle: true,
    write: false,
    metafile: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    packages: 'external',
    sourcemap: 'inline',
    logLevel: 'silent',
  });
  const imports = Object.values(metafile.outputs).flatMap((output) => output.imports.map(({ path }) => path));
  const known = packagesOf(join(folder, name));
  const missing = imports.filter((path) => !path.startsWith('node:') && !known.includes(path));
  if (missing.length > 0) {
    throw new Error(`The function ${name} imports ${missing.join(', ')}, which ${name}/deno.json doesn't name.`);
  }
  return outputFiles[0]!.contents;
}
