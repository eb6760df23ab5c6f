/** Runs the benchmarks named on the command line, or all, and prints a table. */
import { resolve } from 'node:path';
import { root } from '../backend/root.ts';
import { benchAdmin } from './admin.ts';
import { benchChat, benchInPage, benchOpening, SLOWER } from './app.ts';
import { benchPostgres, benchRequests, benchStart } from './backend.ts';
import { benchCalls } from './calls.ts';
import { benchChannels } from './channels.ts';
import { benchCrowd } from './crowd.ts';
import { benchFeed } from './feed.ts';
import { benchHistory } from './history.ts';
import { benchIdle } from './idle.ts';
import { benchMoney } from './money.ts';
import type { Row } from './rows.ts';
import { benchPhotos, benchScrolling } from './scrolling.ts';
import { benchShops } from './shops.ts';
import { benchSizes } from './sizes.ts';
import { benchStatuses } from './statuses.ts';
import { benchTabs } from './tabs.ts';
import { benchTraffic } from './traffic.ts';

/**
 * An absolute `APP_FOLDER` replaces `root` entirely, a relative one is resolved against it. The
 * Android bundle is expected in a folder named `android` beside this one.
 */
const app = resolve(root, process.env.APP_FOLDER ?? 'dist/web');

/**
 * The values are functions, so a benchmark starts only when the loop below calls it. The order of
 * the keys is the order in which the parts run when no name is given.
 */
const parts: Record<string, () => Row[] | Promise<Row[]>> = {
  sizes: () => benchSizes(app, resolve(app, '..', 'android')),
  start: benchStart,
  requests: benchRequests,
  postgres: benchPostgres,
  history: benchHistory,
  opening: benchOpening,
  chat: benchChat,
  tabs: benchTabs,
  traffic: benchTraffic,
  feed: benchFeed,
  crowd: benchCrowd,
  idle: benchIdle,
  scrolling: benchScrolling,
  photos: benchPhotos,
  shops: benchShops,
  channels: benchChannels,
  statuses: benchStatuses,
  calls: benchCalls,
  money: benchMoney,
  admin: benchAdmin,
  list: benchInPage('chatList'),
  outbox: benchInPage('outbox'),
  merge: benchInPage('merge'),
  keys: benchInPage('keys'),
};

/** Benchmarks that run with the CPU speed of a cheap phone. */
const onPhone = new Set(['opening', 'chat', 'tabs']);

const asked = process.argv.slice(2);
/**
 * Names are checked before the first benchmark starts, so a mistyped one costs no measuring time.
 */
const unknown = asked.find((name) => !(name in parts));
if (unknown) {
  console.error(`There is no part "${unknown}". The parts are: ${Object.keys(parts).join(', ')}`);
  process.exit(1);
}

/** Formats a value with three significant digits. */
const figure = (value: number) =>
  value >= 100 ? Math.round(value).toLocaleString('en') : String(Number(value.toPrecision(3)));

const started = Date.now();
/**
 * The given order is kept, and a name given twice runs twice.
 */
const chosen = asked.length ? asked : Object.keys(parts);
const table: [part: string, row: Row][] = [];
// Parts run one after another, because parallel ones would compete for the processor and distort
// the times.
for (const part of chosen) {
  // Progress goes to stderr, which leaves stdout with only the results when it is redirected.
  process.stderr.write(`${part} … `);
  const began = Date.now();
  // `await` takes both a plain array, as from `sizes`, and a promise of one.
  for (const row of await parts[part]!()) table.push([part, row]);
  process.stderr.write(`${Math.round((Date.now() - began) / 1000)} s\n`);
}
/**
 * The column width depends on the longest name, so printing has to wait until all rows are there.
 */
const widest = Math.max(...table.map(([, { name }]) => name.length));
let last = '';
for (const [part, { name, value, unit }] of table) {
  // Rows of a part are adjacent in the table, so a change of name is enough to start a new
  // heading.
  if (part !== last) console.log(`\n${part}${onPhone.has(part) ? `, on a processor ${SLOWER} times slower` : ''}`);
  last = part;
  // For example, 1234.5 is printed as 1,235 and 0.01234 as 0.0123.
  console.log(`  ${name.padEnd(widest)}  ${figure(value).padStart(8)} ${unit}`);
}
console.log(`\n${Math.round((Date.now() - started) / 1000)} s`);
// Exits explicitly, since a handle that a benchmark left open would keep the process running.
process.exit(0);
