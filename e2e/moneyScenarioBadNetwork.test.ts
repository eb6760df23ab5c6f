/*
 * Runs the shared money scenario over a slow, lossy network, gives it a callback that restarts the
 * backend, and requires more than 20 lost requests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { moneyScenario } from './moneyScenario.ts';
import { inWorld } from './world.ts';

test('a shop and a new phone on a bad network with a backend that crashes twice', { timeout: 900_000 }, () =>
  inWorld({ network: { delay: 400, losesOneOf: 12, breaksEvery: 20_000 } }, async (world) => {
    await moneyScenario(world, () => world.restart());
    assert.ok(world.lost() > 20, `Only ${world.lost()} requests were lost`);
  }),
);
