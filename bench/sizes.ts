/** Measures the files that a browser downloads before the app runs. */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync, constants } from 'node:zlib';
import type { Row } from './rows.ts';

const packed = (data: Buffer) => brotliCompressSync(data, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } });

function scripts(folder: string): Buffer[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  return files.filter((file) => /\.(js|hbc)$/.test(file)).map((file) => readFileSync(join(folder, file)));
}

/** Sizes of the scripts for the web and for Android. The Android bundle is measured as text, before it is compiled. */
export function benchSizes(browser: string, android: string): Row[] {
  const size = (name: string, files: Buffer[]) => ({
    name,
    value: files.reduce((sum, { length }) => sum + length, 0) / 1e6,
    unit: 'MB',
  });
  const web = scripts(join(browser, '_expo'));
  return [
    size('browser bundle', web),
    size('browser bundle, packed for the network', web.map(packed)),
    size('Android bundle', scripts(join(android, '_expo'))),
  ];
}
