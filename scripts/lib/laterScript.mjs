// Cuts the browser's script in two, because reading it takes a third of the start and the first screen needs only half of it.
// The bundler's own way, `import()`, would make each use of the second half wait. The app's side: `src/shell/laterScript.ts`.
import { createHash } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { FIRST_LATER_ID } from './laterModules.cjs';

/** A module stands there as `__d(function, its number, the numbers of those it needs);`. */
const isLater = (module) => Number(/\},(\d+),(\[[\d,nul]*\]|\{[^;]*\})\);\n$/.exec(module)?.[1]) >= FIRST_LATER_ID;

/** One letter beyond ASCII would make the browser hold the whole script with two bytes for each. */
const plain = (text) =>
  text.replace(/[\u0080-\uffff]/g, (one) => `\\u${one.charCodeAt(0).toString(16).padStart(4, '0')}`);

export function splitOffLaterScript(folder) {
  const pageFile = join(folder, 'index.html');
  const page = readFileSync(pageFile, 'utf8');
  const [entry] = /\/_expo\/[\w/]+\/entry-\w+\.js/.exec(page);
  const modules = readFileSync(join(folder, entry), 'utf8').split(/^(?=__d\()/m);
  rmSync(join(folder, entry));

  const write = (name, parts) => {
    const text = plain(parts.join(''));
    const path = entry.replace(/entry-\w+/, `${name}-${createHash('md5').update(text).digest('hex')}`);
    writeFileSync(join(folder, path), text);
    return path;
  };
  const first = write(
    'entry',
    modules.filter((module) => !isLater(module)),
  );
  const later = write('later', modules.filter(isLater));
  const link = `<link id="later" href="${later}">`;
  writeFileSync(pageFile, page.replace(entry, first).replace('</head>', `${link}</head>`));
}
