import { act, configure, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { LanguageProvider } from '@/i18n/engine';
import { markLockedChatOpened, setChatLocked } from '@/keys/lockedChats';
import { startChat } from '@/messaging/chatService';
import { ChatsProvider } from '@/messaging/list/ChatsProvider';
import { phoneLock } from '@/platform/phoneLock';
import { SessionProvider } from '@/session/SessionProvider';
import { signOut } from '@/session/signOut';
import { signIn } from '../../../tests/support/testApp';
import { person } from '../../../tests/support/testPeople';
import { usePeople } from './usePeople';

configure({ asyncUtilTimeout: 10_000 });

const App = ({ children }: { children: ReactNode }) => (
  <LanguageProvider>
    <SessionProvider>
      <ChatsProvider>{children}</ChatsProvider>
    </SessionProvider>
  </LanguageProvider>
);

test('People known only from a locked chat are not offered until the phone’s owner has opened it', async () => {
  jest.replaceProperty(phoneLock, 'exists', true);
  await signIn();
  const [ben, eve] = [await person('Ben', { withKeys: false }), await person('Eve', { withKeys: false })];
  await startChat(ben.id);
  const secret = await startChat(eve.id);
  const open = () => renderHook(() => usePeople().map(({ name }) => name), { wrapper: App });
  const list = open();
  await waitFor(() => expect(list.result.current).toEqual(['Ben', 'Eve']));
  act(() => setChatLocked(secret, true));
  expect(list.result.current).toEqual(['Ben']);
  markLockedChatOpened(secret);
  expect(open().result.current).toEqual(['Ben', 'Eve']);
  await act(signOut);
});
