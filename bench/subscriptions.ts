/** What an app subscribes to on the live feed, recorded from the real one. */
import { bubble, findByNumber, openChat, send } from '../e2e/steps.ts';
import { inWorld } from '../e2e/world.ts';

export interface Subscription {
  event: string;
  table: string;
  filter?: string;
}

/** Until then, the app may still watch for a read mark that has come. */
const SETTLED_MS = 5000;

/** The subscriptions of an app that shows a chat. The ids of its user and of the chat are replaced by placeholders. */
const subscriptions = () =>
  inWorld({}, async (world): Promise<Subscription[]> => {
    const joined = new Map<string, Subscription[]>();
    const other = await world.person('Bih');
    const { page, id } = await world.person('Awa', {
      before: async (page) => {
        page.on('websocket', (socket) =>
          socket.on('framesent', ({ payload }) => {
            if (typeof payload !== 'string') return;
            const [, , topic, event, body] = JSON.parse(payload);
            if (event === 'phx_join') joined.set(topic, body.config.postgres_changes ?? []);
            if (event === 'phx_leave') joined.delete(topic);
          }),
        );
      },
    });
    await findByNumber(page, other.number, 'Bih');
    await send(page, 'Hello');
    await openChat(other.page, 'Awa');
    await bubble(page, 'Hello', 'Read').waitFor();
    await page.waitForTimeout(SETTLED_MS);
    const found = JSON.stringify([...joined.values()].flat());
    return JSON.parse(found.replaceAll(id, '<me>').replaceAll(page.url().split('/').at(-1)!, '<chat>'));
  });

let recorded: Promise<Subscription[]> | undefined;

export function appSubscriptions(): Promise<Subscription[]> {
  recorded ??= subscriptions();
  return recorded;
}

/** The same subscriptions for another user, who has this chat open. */
export const subscriptionsOf = (all: readonly Subscription[], me: string, chat: string): Subscription[] =>
  JSON.parse(JSON.stringify(all).replaceAll('<me>', me).replaceAll('<chat>', chat));
