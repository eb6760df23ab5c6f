import { test } from 'node:test';
import { openCalls, until } from './harness.ts';
import type * as Caller from './caller.page.ts';
declare const facilities: typeof Caller;

test('scratch', async () => {
  const calls = await openCalls();
  const [awa, ben] = [await calls.person('awa'), await calls.person('ben')];
  await Promise.all([awa.join('sizes', { sizes: true }), ben.join('sizes', { sizes: true, video: true })]);
  await awa.gets('ben camera');
  for (const shown of [640, 160, 640]) {
    await awa.page.evaluate((width) => { document.querySelector('video')!.style.width = `${width}px`; }, shown);
    for (let i = 0; i < 6; i++) {
      await new Promise((r) => setTimeout(r, 700));
      console.log(shown, await awa.page.evaluate(() => { const v = document.querySelector('video')!; return [v.videoWidth, v.videoHeight, v.clientWidth, v.clientHeight]; }), (await awa.received())['ben camera']?.amount,
       JSON.stringify(await ben.page.evaluate(async () => [...(await (facilities.room as any).engine.pcManager.publisher._pc.getStats()).values()].filter((s) => s.type === 'outbound-rtp' && s.kind === 'video').map((s) => [s.rid, s.frameWidth, s.active, s.framesEncoded, s.qualityLimitationReason, s.targetBitrate]))));
    }
  }
  await calls.close();
});
