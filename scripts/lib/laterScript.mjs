// Regroups the browser's scripts, because parsing them takes a third of the start and the first screen needs only a
// part. The bundler produces an entry script, one script for each `import()`, and one with shared modules, which
// would load at the start. This file moves the shared modules, and those named in `laterModules.cjs`, into the later
// script. `src/platform/scripts.web.ts` loads it. The service worker gets the names of all scripts, to cache them.
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { FIRST_LATER_ID } from './laterModules.cjs';

/** The bundler writes each module as `__d(function, id, ids of its dependencies);`. */
const isLater = (module) => Number(/\},(\d+),(\[[\d,nul]*\]|\{[^;]*\})\);\n$/.exec(module)?.[1]) >= FIRST_LATER_ID;

/** A single character beyond ASCII would make the browser store the whole script with two bytes per character. */
const toAscii = (text) =>
  text.replace(/[\u0080-\uffff]/g, (one) => `\\u${one.charCodeAt(0).toString(16).padStart(4, '0')}`);

const modulesOf = (text) => text.split(/^(?=__d\()/m).map((module) => (module.endsWith('\n') ? module : `${module}\n`));

/** The script of each language. Only the module that loads them tells which is which. */
function languagesIn(modules) {
  const packs = modules.find((module) => module.includes('"packs"'));
  const needed = JSON.parse(/\{"0".*\}/.exec(packs)[0]);
  const loads = packs.matchAll(/(\w+):\(\)=>\w\(\w\[\d+\]\)\(\w\[(\d+)\]/g);
  return Object.fromEntries([...loads].map(([, language, i]) => [language, needed.paths[needed[i]]]));
}

export function splitOffLaterScript(folder) {
  const pageFile = join(folder, 'index.html');
  let page = readFileSync(pageFile, 'utf8');
  const [entry] = /\/_expo\/[\w/]+\/entry-\w+\.js/.exec(page);
  const [shared] = /\/_expo\/[\w/]+\/__common-\w+\.js/.exec(page) ?? [];
  const take = (path) => {
    if (!path) return [];
    const modules = modulesOf(readFileSync(join(folder, path), 'utf8'));
    rmSync(join(folder, path));
    return modules;
  };
  const [modules, sharedModules] = [take(entry), take(shared)];

  const write = (name, parts) => {
    const text = toAscii(parts.join(''));
    const path = entry.replace(/entry-\w+/, `${name}-${createHash('md5').update(text).digest('hex')}`);
    writeFileSync(join(folder, path), text);
    return path;
  };
  const scripts = dirname(entry);
  // The service worker caches all features for offline use, but only the language in use. It skips the video
  // compressor, which is large and runs only when the user sends a video.
  const features = readdirSync(join(folder, scripts)).filter((name) =>
    /^(?!pack-|videoWorker-).+-\w{16,}\.js$/.test(name),
  );
  const first = write(
    'entry',
    modules.filter((module) => !isLater(module)),
  );
  const later = write('later', [...modules.filter(isLater), ...sharedModules]);

  page = page.replace(entry, first);
  if (shared) page = page.replace(`<script src="${shared}" defer></script>`, '');
  // In the head, the scripts are asked for before the browser reads the body.
  const tags = page.match(/<script src="[^"]+" defer><\/script>/g).join('');
  page = page.replace(tags, '').replace('</head>', `<link id="later" href="${later}">${tags}</head>`);
  writeFileSync(pageFile, page);

  const inPage = [...page.matchAll(/<script src="([^"]+)"/g)].map(([, path]) => path);
  const others = features.map((name) => `${scripts}/${name}`).filter((path) => !inPage.includes(path));
  const build = { first: [...inPage, later], rest: others, languages: languagesIn(modules) };
  const id = createHash('md5')
    .update(page + JSON.stringify(build))
    .digest('hex');
  const worker = join(folder, 'service-worker.js');
  writeFileSync(worker, `self.build = ${JSON.stringify({ id, ...build })};\n${readFileSync(worker, 'utf8')}`);
}
