// The live feed: row changes, broadcasts and presence. This is the server side of the client library's `channel`.
import type { Row } from '../db/types.ts';
import { type Context, json, parseJson, type Route, type Service } from '../http.ts';
import { TokenError } from '../keys.ts';
import { channelRights, installAccess } from './access.ts';
import { Changes } from './changes.ts';
import type { Hub } from './channel.ts';
import { Connection } from './connection.ts';
import { type Broadcast, jsonBroadcast } from './frames.ts';
import { Tables } from './tables.ts';
import { Topics } from './topics.ts';

const ALIVE_INTERVAL = 25_000;
const HOUR = 3_600_000;

interface Feed extends Hub {
  connections: Set<Connection>;
}
const feeds = new WeakMap<Context['db'], Feed>();

async function start({ db, keys }: Context) {
  await installAccess(db);
  const [tables, topics] = [new Tables(db), new Topics()];
  const feed: Feed = { db, keys, tables, topics, changes: new Changes(db, tables), connections: new Set() };
  feeds.set(db, feed);

  const unsubscribe = db.onChanges((changes) => {
    for (const { schema, table, type, record } of changes) {
      if (schema === 'backend' && table === 'rights') {
        for (const connection of feed.connections) connection.recheck(record.people as string[]);
      }
      if (schema !== 'realtime' || table !== 'messages' || type !== 'INSERT') continue;
      topics
        .find(String(record.topic), record.private === true)
        ?.send(jsonBroadcast(String(record.event), record.payload));
    }
    void feed.changes.take(changes);
  });
  const aliveTimer = setInterval(() => {
    for (const connection of feed.connections) connection.checkAlive();
  }, ALIVE_INTERVAL);
  // These messages were delivered when they were written. The hosted service keeps them for three days too.
  const deleteOldMessages = () =>
    db
      .system(`delete from realtime.messages where inserted_at < now() - interval '3 days'`)
      .catch((error) => console.error(`Old messages of the live feed stay: ${error.message}`));
  await deleteOldMessages();
  const cleanupTimer = setInterval(deleteOldMessages, HOUR);
  return () => {
    unsubscribe();
    clearInterval(aliveTimer);
    clearInterval(cleanupTimer);
  };
}

/** Sends to a topic without joining it. Returns false if the caller may not do so. */
async function sendFromOutside(
  request: Request,
  { db, keys }: Context,
  topic: string,
  isPrivate: boolean,
  message: Broadcast,
) {
  const claims = keys.claimsOf(request);
  if (isPrivate && !(await channelRights(db, claims, topic)).speak) return false;
  feeds.get(db)?.topics.find(topic, isPrivate)?.send(message);
  return true;
}

function route(path: string, handle: Route['handle']): Route {
  return {
    method: 'POST',
    path: `/realtime/v1/api/broadcast${path}`,
    limit: 3 << 20,
    async handle(request, context, params) {
      try {
        return await handle(request, context, params);
      } catch (error) {
        if (error instanceof TokenError) return json(401, { message: error.message });
        if (error instanceof SyntaxError) return json(400, { message: 'The body must be JSON' });
        throw error;
      }
    },
  };
}

const sendOne = route('/:topic/events/:event', async (request, context, { topic = '', event = '' }) => {
  const isPrivate = new URL(request.url).searchParams.get('private') === 'true';
  const isJson = !request.headers.get('content-type')?.startsWith('application/octet-stream');
  const message = isJson
    ? jsonBroadcast(event, parseJson(await request.text()))
    : { event, body: Buffer.from(await request.arrayBuffer()), json: false };
  const sent = await sendFromOutside(request, context, topic, isPrivate, message);
  return sent ? new Response(null, { status: 202 }) : json(403, { message: 'Unauthorized' });
});

const sendMany = route('', async (request, context) => {
  const { messages } = (parseJson(await request.text()) ?? {}) as { messages?: Row[] };
  if (!Array.isArray(messages) || messages.length > 100)
    return json(422, { message: 'A list of at most 100 messages is needed' });
  for (const message of messages) {
    if (typeof message?.topic !== 'string' || typeof message.event !== 'string')
      return json(422, { message: 'Topic and event are needed' });
  }
  // Like the hosted service, silently skips messages that the caller may not send.
  for (const { topic, event, payload, private: isPrivate } of messages) {
    await sendFromOutside(request, context, String(topic), isPrivate === true, jsonBroadcast(String(event), payload));
  }
  return new Response(null, { status: 202 });
});

export const realtime: Service = {
  start,
  routes: [sendOne, sendMany],
  sockets: [
    {
      path: '/realtime/v1/websocket',
      open(socket, request, { db, keys }) {
        const feed = feeds.get(db);
        const query = new URL(request.url ?? '', 'ws://localhost').searchParams;
        try {
          if (!feed) throw new Error('not started');
          const version = query.get('vsn') === '2.0.0' ? '2.0.0' : '1.0.0';
          const connection = new Connection(feed, socket, version, keys.claimsFor(query.get('apikey') ?? ''));
          feed.connections.add(connection);
          socket.on('close', () => feed.connections.delete(connection));
        } catch {
          socket.close(1008, 'Invalid API key');
        }
      },
    },
  ],
};
