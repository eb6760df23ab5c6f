/*
 * Runs the shared evening with a callback that restarts the backend and counts this, then requires
 * exactly two restarts and more than 20 lost requests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { evening } from './evening.ts';
import { inWorld } from './world.ts';

const BAD = { delay: 400, losesOneOf: 10, breaksEvery: 20_000 };

test('the same evening on a bad network, with a backend that falls over twice', { timeout: 240_000 }, () =>
  inWorld({ weather: BAD }, async (world) => {
    let restarts = 0;
    await evening(world, async () => {
      restarts += 1;
      await world.restart();
    });
    assert.equal(restarts, 2);
    assert.ok(world.lost() > 20, `Only ${world.lost()} requests were lost`);
  }),
);
