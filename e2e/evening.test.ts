import { test } from 'node:test';
import { evening } from './evening.ts';
import { inWorld } from './world.ts';

test('three people spend an evening, and nobody else can read of it', { timeout: 240_000 }, () => inWorld({}, evening));
