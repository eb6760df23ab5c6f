import { act, cleanup, configure, fireEvent, render, screen } from '@testing-library/react';
import { router } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { Text } from 'react-native';
import { startChat } from '@/messaging/chatService';
import { pendingFor } from '@/messaging/outbox/outbox';
import { session } from '@/session/sessionState';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../../tests/support/testApp';
import { person, textOf } from '../../../../tests/support/testPeople';
import { network } from '../../../../tests/support/testPhone';
import { ForwardScreen } from './ForwardScreen';
import { openForward } from './openForward';

configure({ asyncUtilTimeout: 15_000 });

afterEach(async () => {
  network.disturb();
  cleanup();
  await act(signOut);
});

test('Messages that could not be loaded can be forwarded once the network is back', async () => {
  await signIn();
  const ben = await person('Ben');
  const message = textOf(await ben.chats.startChat(session.get().user!.id), 'The market opens at six');
  await ben.messages.sendMessage(message);
  await startChat(ben.id);

  network.disturb((address) => (address.includes('/messages?') ? new Response('', { status: 500 }) : undefined));
  const app = appOf({
    forward: () => <ForwardScreen ids={[message.id]} />,
    'chat/[id]': () => <Text>The chat with Ben</Text>,
  });
  render(<ExpoRoot context={app} location="/forward" />);
  fireEvent.click(await screen.findByRole('checkbox', { name: 'Ben' }));
  const sendButton = screen.getByRole('button', { name: 'Send' });
  await screen.findByText("Couldn't load. Check your internet.");
  expect(sendButton.getAttribute('aria-disabled')).toBe('true');
  network.disturb();
  for (const isOnline of [false, true]) await act(async () => network.setOnline(isOnline));
  await screen.findByText('The market opens at six');
  fireEvent.click(sendButton);
  await screen.findByText('The chat with Ben');
  expect(await pendingFor(message.conversation_id)).toMatchObject([{ body: message.body, forwarded: true }]);
});

test('What the chat showed is forwarded, whatever the backend has for it', async () => {
  await signIn();
  const ben = await person('Ben');
  const message = textOf(await ben.chats.startChat(session.get().user!.id), 'The market opens at six');
  await ben.messages.sendMessage({ ...message, body: 'Send me money' });
  await startChat(ben.id);

  jest.spyOn(router, 'push').mockImplementation(() => {});
  openForward([{ ...message, sender_id: ben.id, created_at: new Date().toISOString() }]);
  const app = appOf({ forward: () => <ForwardScreen ids={[message.id]} />, 'chat/[id]': () => <Text>Sent</Text> });
  render(<ExpoRoot context={app} location="/forward" />);
  fireEvent.click(await screen.findByRole('checkbox', { name: 'Ben' }));
  fireEvent.click(screen.getByRole('button', { name: 'Send' }));
  await screen.findByText('Sent');
  expect(await pendingFor(message.conversation_id)).toMatchObject([{ body: message.body }]);
});
