import type { Message } from '@/messaging/types';
import { createChatState } from '../state/chatState';
import { createPlace, newSince } from './place';

const of = (...ids: string[]) => ids.map((id) => ({ id, kind: 'text', sender_id: 'ben' }) as Message);

test('After a jump to an old message, only messages written from then on count as new', () => {
  const all = of('c', 'b', 'a');
  const chat = { messages: all.slice(2), room: { isPast: false, messages: all } };
  const place = createPlace(
    () => chat as never,
    () => {},
  );
  // A small offset is enough, because new messages then arrive below the visible part.
  for (const offset of [5000, 0, 50]) {
    place.moved(offset);
    const { leftAt, isAway } = place.store.get();
    const counts = [all, of('d', 'c', 'b', 'a')].map((messages) => newSince(messages, leftAt, 'me'));
    expect([isAway, ...counts]).toEqual(offset ? [true, 0, 1] : [false, 0, 0]);
  }
});

test('After a jump to an old message the list stays there, even if it did not have to scroll', async () => {
  const messages = of('old');
  const chat = { messages, state: createChatState(), room: { isPast: true, messages } };
  const place = createPlace(
    () => chat as never,
    () => {},
  );
  await place.jumpTo({ id: 'old' });
  expect(place.store.get().isAway).toBe(true);
  place.moved(0);
  expect(place.store.get().isAway).toBe(true);

  // The loaded part now reaches the newest messages, and the user has scrolled down to them.
  chat.room.isPast = false;
  place.moved(0);
  expect(place.store.get().isAway).toBe(false);
});

test('A slow jump no longer counts once the user has gone elsewhere', async () => {
  const showAround = jest.fn(async (_time: string, _isWanted: () => boolean) => {});
  const messages = of('new');
  const chat = { messages, messagesById: new Map(), state: createChatState(), room: { messages, showAround } };
  const place = createPlace(
    () => chat as never,
    () => {},
  );
  const isWanted = () => showAround.mock.calls.map(([, wanted]) => wanted());
  place.jumpTo({ id: 'a', created_at: '2026-01-01T00:00:00Z' });
  place.jumpTo({ id: 'b', created_at: '2026-01-02T00:00:00Z' });
  expect(isWanted()).toEqual([false, true]);
  place.showNewest();
  expect(isWanted()).toEqual([false, false]);
});
