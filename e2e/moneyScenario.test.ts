/*
 * Hands the scenario to inWorld, which supplies the world its people share.
 */
import { test } from 'node:test';
import { moneyScenario } from './moneyScenario.ts';
import { inWorld } from './world.ts';

test('a shop, a disputed order, a tontine, a new phone and a deleted account', { timeout: 600_000 }, () =>
  inWorld({}, moneyScenario),
);
