import { test } from 'node:test';
import { chatScenario } from './chatScenario.ts';
import { inWorld } from './world.ts';

test('three people chat, and the server can read none of it', { timeout: 600_000 }, () => inWorld({}, chatScenario));
