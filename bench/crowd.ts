/** How many messages a second the embedded backend delivers while many apps are connected. */
import { readFileSync } from 'node:fs';
import type { SupabaseClient } from '@supabase/supabase-js';
import { WebSocket } from 'ws';
import { inFolder, person, start } from './backend.ts';
import type { Row } from './rows.ts';
import { appSubscriptions, type Subscription, subscriptionsOf } from './subscriptions.ts';

const CONNECTED = 200;
const WRITERS = 10;
const SECONDS = 10;

interface Phone {
  id: string;
  client: SupabaseClient;
  chat: string;
  /** Resolves when this message has arrived. */
  hears(id: string): Promise<void>;
  close(): void;
}

/** What a process has used so far. Unlike the time that passes, it doesn't depend on what else the machine does. */
function processorSeconds(pid: number): number {
  const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]!.split(' ');
  return (Number(fields[11]) + Number(fields[12])) / 100;
}

async function connect(
  url: string,
  { client, id }: Awaited<ReturnType<typeof person>>,
  chat: string,
  subscriptions: readonly Subscription[],
) {
  const { data } = await client.auth.getSession();
  const token = data.session!.access_token;
  const socket = new WebSocket(
    `${url.replace('http', 'ws')}/realtime/v1/websocket?apikey=sb_publishable_ruzuvavi_local&vsn=2.0.0`,
  );
  const waiting = new Map<string, () => void>();
  const heard = new Set<string>();
  await new Promise((resolve, reject) => socket.on('open', resolve).on('error', reject));
  await new Promise<void>((resolve, reject) => {
    socket.on('message', (text) => {
      const [, , , event, payload] = JSON.parse(String(text));
      if (event === 'system') payload.status === 'ok' ? resolve() : reject(new Error(payload.message));
      if (event !== 'postgres_changes' || payload.data.table !== 'messages') return;
      const { id } = payload.data.record;
      heard.add(id);
      waiting.get(id)?.();
    });
    const config = { broadcast: {}, presence: {}, postgres_changes: subscriptionsOf(subscriptions, id, chat) };
    socket.send(JSON.stringify(['1', '1', 'realtime:bench', 'phx_join', { config, access_token: token }]));
  });
  return {
    id,
    client,
    chat,
    hears: (id) => new Promise<void>((resolve) => (heard.has(id) ? resolve() : waiting.set(id, resolve))),
    close: () => socket.terminate(),
  } satisfies Phone as Phone;
}

export const benchCrowd = () =>
  inFolder(async (data): Promise<Row[]> => {
    const subscriptions = await appSubscriptions();
    const { url, end, pid } = await start(data);
    const phones: Phone[] = [];
    try {
      while (phones.length < CONNECTED) {
        const next = Array.from({ length: 20 }, (_, i) => person(url, phones.length + i));
        const people = await Promise.all(next);
        for (let i = 0; i < people.length; i += 2) {
          const [a, b] = [people[i]!, people[i + 1]!];
          const { data: chat } = await a.client.rpc('start_direct_chat', { other: b.id }).throwOnError();
          phones.push(await connect(url, a, chat, subscriptions), await connect(url, b, chat, subscriptions));
        }
      }
      let done = 0;
      const until = performance.now() + SECONDS * 1000;
      const before = processorSeconds(pid);
      await Promise.all(
        Array.from({ length: WRITERS }, async (_, pair) => {
          const [writer, reader] = [phones[2 * pair]!, phones[2 * pair + 1]!];
          while (performance.now() < until) {
            const id = crypto.randomUUID();
            await writer.client
              .from('messages')
              .insert({ id, conversation_id: writer.chat, body: 'Hello' })
              .throwOnError();
            await reader.hears(id);
            await reader.client.rpc('mark_delivered').throwOnError();
            const upto = new Date().toISOString();
            await reader.client.rpc('mark_read_upto', { conv: reader.chat, upto, alone: true }).throwOnError();
            done += 1;
          }
        }),
      );
      const value = done / (processorSeconds(pid) - before);
      return [{ name: `texts delivered and read, ${CONNECTED} apps connected`, value, unit: '/s' }];
    } finally {
      for (const phone of phones) phone.close();
      await end();
    }
  });
