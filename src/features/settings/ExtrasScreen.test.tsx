import { cleanup, render, screen } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { setChatLocked } from '@/keys/lockedChats';
import { requestCode, verifyCode } from '@/session/codeSignIn';
import { signOut } from '@/session/signOut';
import { appOf } from '../../../tests/support/testApp';
import { newPhoneNumber, TEST_CODE } from '../../../tests/support/testPhone';
import { ExtrasScreen } from './ExtrasScreen';

afterEach(signOut);

test('A browser shows the switch for the row of locked chats only if a restored backup brought some', async () => {
  await requestCode(newPhoneNumber());
  await verifyCode(TEST_CODE);
  for (const isLocked of [false, true]) {
    setChatLocked('a chat', isLocked);
    render(<ExpoRoot context={appOf({ extras: ExtrasScreen })} location="/extras" />);
    await screen.findByRole('switch', { name: /^Close friends/ });
    expect(screen.queryAllByRole('switch', { name: /^Hide the Locked chats row/ })).toHaveLength(isLocked ? 1 : 0);
    cleanup();
  }
});
