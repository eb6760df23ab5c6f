/** Requests that the idle app sends to the backend. Each one wakes up the phone's radio. */
import { findByNumber, leaveChat, send } from '../e2e/steps.ts';
import { inWorld } from '../e2e/world.ts';
import { startMeter } from './meter.ts';
import type { Row } from './rows.ts';

/** Long enough to include requests that repeat every few minutes. */
const MINUTES = 5;

export const benchIdle = () =>
  inWorld({}, async (world): Promise<Row[]> => {
    const meter = await startMeter(world.url);
    const other = await world.person('Bih');
    const { page, traffic } = await world.person('Awa', { at: meter.url });
    await findByNumber(page, other.number, 'Bih');
    await send(page, 'Hello');
    await leaveChat(page);
    await other.context.close();
    // Waits until the requests after the start and the new chat are done.
    await page.waitForTimeout(60_000);
    traffic.length = 0;
    meter.kilobytes();
    await page.waitForTimeout(MINUTES * 60_000);
    const kilobytes = meter.kilobytes();
    meter.close();

    const counts = new Map<string, number>();
    for (const line of traffic) {
      const request = / > (.+)$/.exec(line)?.[1];
      if (request) counts.set(request, (counts.get(request) ?? 0) + 1);
    }
    const inOne = (name: string, count: number) => ({ name, value: count / MINUTES, unit: 'a minute' });
    return [
      { name: 'network traffic with the chats tab open', value: kilobytes / MINUTES, unit: 'kB a minute' },
      ...[...counts].map(([request, count]) => inOne(request, count)),
    ];
  });
