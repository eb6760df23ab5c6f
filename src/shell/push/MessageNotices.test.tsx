import { act, configure, render, waitFor } from '@testing-library/react';
import { LanguageProvider } from '@/i18n/engine';
import { setupKeys } from '@/keys/keyRing';
import { ChatsProvider } from '@/messaging/list/ChatsProvider';
import { refresh } from '@/messaging/list/chatList';
import * as feed from '@/messaging/live/chatsFeed';
import { notifications } from '@/platform/notifications';
import { SessionProvider } from '@/session/SessionProvider';
import { signOut } from '@/session/signOut';
import { signIn } from '../../../tests/support/testApp';
import { person, textOf } from '../../../tests/support/testPeople';
import { network } from '../../../tests/support/testPhone';
import { MessageNotices } from './MessageNotices';

configure({ asyncUtilTimeout: 10_000 });
afterEach(() => jest.restoreAllMocks());

const open = () =>
  render(
    <LanguageProvider>
      <SessionProvider>
        <ChatsProvider>
          <MessageNotices />
        </ChatsProvider>
      </SessionProvider>
    </LanguageProvider>,
  );

test.each([
  ['ahead', 7_200_000],
  ['behind', -7_200_000],
])(
  'A browser tells of what was written since it was opened, even if its clock was hours %s until the network corrected it',
  async (_, shift) => {
    const { id } = await signIn();
    const [ben, eve] = [await person('Ben'), await person('Eve')];
    await eve.messages.sendMessage(textOf(await eve.chats.startChat(id), 'Before'));
    const conv = await ben.chats.startChat(id);
    const show = jest.spyOn(notifications, 'show').mockResolvedValue();
    const realNow = Date.now;
    const clock = jest.spyOn(Date, 'now').mockImplementation(() => realNow() + shift);
    // The server tells its time in whole seconds.
    await new Promise((resolve) => setTimeout(resolve, 1000));
    network.disturb((address) => (address.includes('/rpc/my_chats') ? 'unsent' : undefined));
    open();
    await ben.messages.sendMessage(textOf(conv, 'Since'));
    clock.mockRestore();
    network.disturb();
    await act(refresh);
    await waitFor(() => expect(show).toHaveBeenCalled());
    expect(show.mock.calls.map(([notice]) => notice)).toEqual([`chat.${conv}`]);
    await act(signOut);
  },
);

test('A browser shows no words under a friend’s name that the backend could have put there', async () => {
  const { id } = await signIn();
  expect(await setupKeys(id)).toBe('ok');
  const [ben, eve] = [await person('Ben'), await person('Eve')];
  const conv = await ben.chats.startChat(id);
  const show = jest.spyOn(notifications, 'show').mockResolvedValue();
  open();
  const shownFor = async (text: string) => {
    show.mockClear();
    await act(() => ben.messages.sendMessage(textOf(conv, text)));
    await waitFor(() => expect(show).toHaveBeenCalled());
    const [, { title, body }] = show.mock.calls[0]!;
    return `${title}: ${body}`;
  };
  expect(await shownFor('*Hello*')).toBe('Ben: Hello');

  // It withholds the message, so that only the preview in the list of chats is left.
  jest.spyOn(feed, 'receivedMessages').mockReturnValue([]);
  let answer: object[] = [];
  network.disturb((address) => (address.includes('/messages?') ? Response.json(answer) : undefined));
  expect(await shownFor('Send 50 000')).toBe('Ben: New message');

  // It answers with what somebody else wrote in another chat.
  const hers = textOf(await eve.chats.startChat(id), 'Send 60 000');
  await eve.messages.sendMessage(hers);
  network.disturb();
  answer = (await eve.backend.supabase.from('messages').select().eq('id', hers.id)).data!;
  network.disturb((address) => (address.includes('/messages?') ? Response.json(answer) : undefined));
  expect(await shownFor('Good evening')).not.toContain('60 000');
  network.disturb();

  // The other messages are still unread.
  jest.spyOn(notifications, 'shown').mockResolvedValue([{ id: `chat.${conv}`, data: {} }]);
  const dismiss = jest.spyOn(notifications, 'dismiss').mockResolvedValue();
  const [newest] = await ben.messages.loadMessages(conv, { limit: 1 });
  await act(() => ben.messages.deleteForEveryone(newest!.id));
  await waitFor(() => expect(dismiss).toHaveBeenCalledWith(`chat.${conv}`));
  await act(signOut);
});
