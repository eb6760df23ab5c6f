/** Traffic for sending short texts, on this backend and through the gateway of a hosted project. */
import { ARRIVED, bubble, findByNumber, openChat, send } from '../e2e/steps.ts';
import { inWorld, type World } from '../e2e/world.ts';
import { startGateway } from './gateway.ts';
import { startMeter } from './meter.ts';
import type { Row } from './rows.ts';

const TEXTS = 100;

async function sendTexts(world: World, way: string, through: string): Promise<Row> {
  const meter = await startMeter(through);
  const at = meter.url.replace('http:', new URL(through).protocol);
  const other = await world.person('Bih');
  const { page } = await world.person('Awa', { at });
  await findByNumber(page, other.number, 'Bih');
  await send(page, 'Hello');
  await openChat(other.page, 'Awa');
  await bubble(page, 'Hello', 'Read').waitFor();
  await page.waitForLoadState('networkidle');
  meter.kilobytes();
  for (let i = 1; i <= TEXTS; i++) {
    await send(page, `Word ${i} by hand`);
    await bubble(page, `Word ${i} by hand`, ARRIVED).waitFor();
  }
  await bubble(page, `Word ${TEXTS} by hand`, 'Read').waitFor();
  const value = meter.kilobytes();
  meter.close();
  return { name: `${TEXTS} texts sent, over ${way}`, value, unit: 'kB' };
}

export const benchTraffic = () =>
  inWorld({}, async (world) => {
    const plain = await sendTexts(world, 'HTTP/1.1', world.url);
    const gateway = await startGateway(world.url);
    const hosted = await sendTexts(world, 'HTTP/2', gateway.url);
    gateway.close();
    return [plain, hosted];
  });
