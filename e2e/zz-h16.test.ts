/*
 * Logs the signalling of a voice call between two people while the caller reloads the page four
 * times. Listeners on both pages decode the LiveKit messages from the call's sockets and add them
 * to one shared list, with the milliseconds since the start, so both sides can be read in order of
 * time. The test passes when the call clock is visible on both pages after each reload; the log is
 * printed at the end for reading.
 */
import { test } from 'node:test';
import { SignalRequest, SignalResponse } from '@livekit/protocol';
import type { Page } from 'playwright-core';
import { findByNumber } from './steps.ts';
import { inWorld } from './world.ts';

test('x', { timeout: 200_000 }, () =>
  inWorld({}, async (world) => {
    const phones = await Promise.all(['Awa', 'Bih'].map((name) => world.person(name, { allows: ['microphone'] })));
    const [awa, bih] = phones.map(({ page }) => page) as [Page, Page];
    const log: string[] = [];
    const t0 = Date.now();
    for (const [name, page] of [
      ['awa', awa],
      ['bih', bih],
    ] as const) {
      page.on(
        'console',
        (m) => m.type() === 'error' && log.push(`${Date.now() - t0} ${name} !!! ${m.text().slice(0, 300)}`),
      );
      // Must be set before the call starts, because the event comes only when a socket opens. It
      // belongs to the page object, so sockets opened after a reload are logged too.
      page.on('websocket', (socket) => {
        if (!socket.url().includes('/rtc/')) return;
        log.push(`${Date.now() - t0} ${name} socket`);
        socket.on('framereceived', ({ payload }) => {
          const { message } = SignalResponse.fromBinary(payload as Buffer);
          const v = message.value as never as Record<string, unknown>;
          let text = '';
          if (message.case === 'update')
            text = message.value.participants
              .map((p) => `${p.name} ${p.sid} ${p.state} v${p.version} [${p.tracks.map((x) => x.sid)}]`)
              .join('; ');
          if (message.case === 'join')
            text = `${message.value.participant?.sid} others ${message.value.otherParticipants.map((p) => `${p.name} ${p.sid} [${p.tracks.map((x) => x.sid)}]`)}`;
          // Keeps only the stream names and directions of the session description: lines `a=msid:s
          // t` and `a=recvonly` become "msid:s t recvonly".
          if (message.case === 'answer')
            text = `${message.value.id} ${[...message.value.sdp.matchAll(/a=(msid:.*|inactive|sendonly|recvonly)/g)].map((m) => m[1]).join(' ')}`;
          // `JSON.stringify` throws on a bigint, so these are turned into strings.
          if (message.case === 'leave') text = JSON.stringify(v, (_, x) => (typeof x === 'bigint' ? String(x) : x));
          // Leaves out frequent messages that would bury the others.
          if (!['pongResp', 'speakersChanged', 'connectionQuality'].includes(message.case!))
            log.push(`${Date.now() - t0} ${name} < ${message.case} ${text}`);
        });
        socket.on('framesent', ({ payload }) => {
          const { message } = SignalRequest.fromBinary(payload as Buffer);
          if (!['pingReq', 'trickle'].includes(message.case!)) log.push(`${Date.now() - t0} ${name} > ${message.case}`);
        });
      });
    }
    await findByNumber(awa, phones[1]!.number, 'Bih');
    await awa.getByRole('button', { name: 'Voice call', exact: true }).click();
    await bih.getByRole('button', { name: 'Answer', exact: true }).click();
    // Waits for a clock such as 0:07 on both pages. The pattern allows one digit for the minutes,
    // so it fits calls shorter than ten minutes.
    const talking = () =>
      Promise.all(
        [awa, bih].map((page) =>
          page
            .getByText(/^\d:\d\d$/)
            .first()
            .waitFor(),
        ),
      );
    await talking();
    for (let i = 0; i < 4; i++) {
      log.push(`--- reload ${i}`);
      await awa.reload();
      await talking();
      // Gives messages that arrive after the clock appears time to get into the log before the
      // next reload.
      await awa.waitForTimeout(2500);
    }
    console.log(log.join('\n'));
  }),
);
