// Checks that each part of the app imports only what lies below it. Sees every way to reach a file: `@/` and relative
// paths, `import()`, `require()` and re-exports. Tests may import everything.
import { readFileSync } from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { fail, filesBelow, root } from './lib/tools.mjs';

/**
 * From the lowest to the highest. Parts on the same line can't import each other. Everything can import the companion
 * module, which is the only part outside `src`.
 */
const LAYERS = `
  platform
  foundation
  i18n
  foundation/ui
  keys
  session
  media
  ../modules
  messaging
  bubbles
  shell/slots shell/provided
  features/reporting features/capture
  features/people
  features/chat
  features/chatlist
  features/groups
  features/channels features/status features/calls features/stickers
  features/wallet
  features/tontine features/shop features/assistant features/miniapps features/scan features/nearby
  features/seller
  features/signIn
  features/security
  features/settings
  features/admin
  features/register
  shell
  screens`;
const rows = LAYERS.trim().split('\n');
const ranks = new Map(
  rows.flatMap((row, rank) =>
    row
      .trim()
      .split(' ')
      .map((layer) => [layer, rank]),
  ),
);
const layerOf = (path) => [/^[^/]+\/[^/]+/.exec(path)?.[0], path.split('/')[0]].find((layer) => ranks.has(layer));
const isFeature = (layer) => /^features\/(?!register)/.test(layer);

const COMMENT_LINES = /^[ \t]*(\/\/|\/?\*).*$/gm;
const IMPORTS =
  /\b(?:(?:import|export)\s+(?<type>type\s)?(?<names>[^;'"`()]*?)\bfrom|(?<typeOf>typeof\s+)?(?<call>import|require)\s*\(|import)\s*(?<quote>['"`])(?<path>(?:@\/|\.)[^'"`]*)\k<quote>/g;

function problemOf(file, target, { type, names, typeOf, call }) {
  const [from, to] = [layerOf(file), layerOf(target)];
  if (!from || !to) return `${from ? target : file} has no place in the order of layers in scripts/check-layers.mjs`;
  if (from !== to && ranks.get(to) >= ranks.get(from)) return `${from} can't import ${to}, which isn't below it`;
  // An import without names only loads the file. That is how features join, and what acts from the start is loaded.
  const onlyLoads = !names && !call && !isFeature(from);
  if (isFeature(to) && from !== to && target !== to && !onlyLoads)
    return `${to} can be imported only through its index.ts`;
  if (type || typeOf) return null;
  if (isFeature(to) && (basename(target) === 'ui') !== (call === 'import'))
    return 'import() loads the ui.ts of a feature, and nothing else does';
  if (basename(file) === 'slots' && !target.startsWith('foundation/stores/')) return 'slots.ts can import only types';
  return null;
}

const source = join(root, 'src');
const problems = [];
for (const path of [...filesBelow(source), ...filesBelow(join(root, 'modules'))]) {
  if (!/(?<!\.test|\.d)\.tsx?$/.test(path)) continue;
  const file = relative(source, path).replace(/\.tsx?$/, '');
  const text = readFileSync(path, 'utf8').replace(COMMENT_LINES, '');
  for (const { index, groups } of text.matchAll(IMPORTS)) {
    const to = groups.path.startsWith('@/') ? groups.path.slice(2) : join(dirname(file), groups.path);
    const target = to.replace(/\.tsx?$/, '').replace(/\/(index)?$/, '');
    const problem = !target.startsWith('..') && problemOf(file, target, groups);
    if (problem) problems.push(`${relative(root, path)}:${text.slice(0, index).split('\n').length} ${problem}`);
  }
}
if (problems.length) fail(problems.join('\n'));
