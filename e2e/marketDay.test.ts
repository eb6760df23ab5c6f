import { test } from 'node:test';
import { marketDay } from './marketDay.ts';
import { inWorld } from './world.ts';

test('a market day: a shop, a disputed order, a tontine, a new phone and a deleted account', { timeout: 600_000 }, () =>
  inWorld({}, marketDay),
);
