import { test } from 'node:test';
import { marketDay } from './marketDay.ts';
import { inWorld } from './world.ts';

test('a market day: a shop, a quarrel, a tontine, a new phone and a farewell', { timeout: 600_000 }, () =>
  inWorld({}, marketDay),
);
