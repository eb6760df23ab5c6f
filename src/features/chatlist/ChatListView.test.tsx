import { act, fireEvent, render, screen } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { createStore } from '@/foundation/stores/store';
import { LanguageProvider } from '@/i18n/engine';
import { applyNewMessage } from '@/messaging/list/chatRows';
import type { ChatListRow, Message } from '@/messaging/types';
import { SessionProvider } from '@/session/SessionProvider';
import { chat } from '../../../tests/support/testRows';
import { ChatListView } from './ChatListView';

const metrics = { frame: { x: 0, y: 0, width: 360, height: 640 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };
const shown = createStore<ChatListRow[]>([]);
const app = inMemoryContext({
  chats: () => (
    <SafeAreaProvider initialMetrics={metrics}>
      <LanguageProvider>
        <SessionProvider>
          <ChatListView data={shown.use()} />
        </SessionProvider>
      </LanguageProvider>
    </SafeAreaProvider>
  ),
});

test('A new message rerenders only its own row', async () => {
  let drawn: string[] = [];
  const rows = Array.from({ length: 40 }, (_, i) => {
    const name = `Chat ${i}`;
    return Object.defineProperty(chat(name), 'last_body', {
      enumerable: true,
      get: () => {
        drawn.push(name);
        return 'Hello';
      },
    });
  });
  shown.set(rows);
  render(<ExpoRoot context={app} location="/chats" />);
  await screen.findByText('Chat 8');
  expect(drawn).toContain('Chat 8');

  const message = {
    id: 'new',
    conversation_id: 'Chat 8',
    sender_id: 'x',
    created_at: '2026-01-02T10:00:00Z',
    body: 'Look!',
  };
  const change = applyNewMessage(rows, message as Message, { body: 'Look!' }, { myId: 'me', reading: null });
  drawn = [];
  await act(async () => shown.set(change.rows));
  await screen.findByText('Look!');
  expect(change.rows[0]!.conversation_id).toBe('Chat 8');
  expect(drawn).toEqual([]);
});

test('The avatar of a chat leads to the contact page, even before the first message, but not for a shop customer', async () => {
  const offers = async (row: ChatListRow) => {
    shown.set([row]);
    const { unmount } = render(<ExpoRoot context={app} location="/chats" />);
    fireEvent.click(await screen.findByRole('button', { name: row.conversation_id }));
    await screen.findByText('Message');
    const isOffered = !!screen.queryByText('Contact info');
    unmount();
    return isOffered;
  };
  expect(await offers(chat('Ben', { last_id: null, last_kind: null, last_at: null }))).toBe(true);
  expect(await offers(chat('Customer 7K2', { kind: 'business' }))).toBe(false);
});
