import { act, cleanup, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { chatDetails, createGroup, setGroupNotice } from '@/messaging/chatService';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../tests/support/testApp';
import { network } from '../../../tests/support/testPhone';
import { GroupInfoScreen } from './GroupInfoScreen';

configure({ asyncUtilTimeout: 10_000 });
afterEach(async () => {
  network.disturb();
  cleanup();
  await act(signOut);
});

test('A notice that was saved without a response can be changed back, even if the page could not reload since', async () => {
  await signIn();
  const conv = await createGroup('Choir', []);
  await setGroupNotice(conv, 'We sing on Friday', '');
  render(<ExpoRoot context={appOf({ info: () => <GroupInfoScreen id={conv} /> })} location="/info" />);
  fireEvent.click(await screen.findByRole('button', { name: /^Group notice/ }));
  const save = async (text: string) => {
    fireEvent.change(await screen.findByRole('textbox', { name: 'Group notice' }), { target: { value: text } });
    await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Save' })));
  };
  const expectNotice = (text: string) => waitFor(async () => expect((await chatDetails(conv))!.notice).toBe(text));

  network.disturb((address) =>
    address.includes('set_group_notice') ? 'unanswered' : address.includes('chat_details') ? 'unsent' : undefined,
  );
  await save('We sing on Firday');
  await screen.findByRole('textbox', { name: 'Group notice' });
  network.disturb();
  await expectNotice('We sing on Firday');
  await save('We sing on Friday');
  await expectNotice('We sing on Friday');
});
