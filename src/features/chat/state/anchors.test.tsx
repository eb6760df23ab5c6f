import { renderHook } from '@testing-library/react';
import type { Message } from '@/messaging/types';
import { useAnchors } from './anchors';
import type { OpenChat } from './chatState';

const odd: Record<number, Partial<Message>> = {
  9: { sender_id: 'me' },
  8: { kind: 'system' },
  7: { kind: 'deleted', deleted_at: 'then' },
  4: { mentions: ['me'] },
};

/** A chat that has loaded the messages from `newest` down to `oldest`. The first message ever written is 1. */
function chat(newest: number, oldest: number, serverLoaded = true): OpenChat {
  const messages = Array.from({ length: newest - oldest + 1 }, (_, i) => newest - i).map((n) => ({
    id: `m${n}`,
    sender_id: 'ben',
    kind: 'text',
    created_at: new Date(n * 1000).toISOString(),
    ...odd[n],
  }));
  return { myId: 'me', members: [], messages, room: { serverLoaded, hasMore: oldest > 1 } } as unknown as OpenChat;
}

test.each<[what: string, unread: number, steps: [OpenChat, first: string | null, mention: string | null][]]>([
  ['is hidden when everything is read', 0, [[chat(10, 1), null, null]]],
  [
    'waits for the server, counts only messages from others, and stays when more arrive',
    4,
    [
      [chat(6, 1, false), null, null],
      [chat(10, 1), 'm4', 'm4'],
      [chat(12, 1), 'm4', 'm4'],
    ],
  ],
  [
    'is above the oldest unread message, even if that is not on the first page',
    5,
    [
      [chat(10, 5), null, null],
      [chat(14, 5), null, null],
      [chat(14, 2), 'm3', 'm4'],
    ],
  ],
])('The unread line %s', (_, unread, steps) => {
  const { result, rerender } = renderHook((now) => useAnchors(now, unread), { initialProps: steps[0]![0] });
  for (const [now, first, mention] of steps) {
    rerender(now);
    expect(result.current).toMatchObject({ first, mention });
  }
});

test('The unread line counts messages that the chat list did not know yet', () => {
  const { result } = renderHook((now) => useAnchors(now, 1, 5000), { initialProps: chat(6, 1) });
  expect(result.current).toMatchObject({ count: 2, first: 'm5' });
});
