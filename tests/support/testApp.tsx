/** Renders screens in tests with the same providers as in the app. */
import { Slot } from 'expo-router';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { LanguageProvider } from '@/i18n/engine';
import { ChatsProvider } from '@/messaging/list/ChatsProvider';
import { requestCode, verifyCode } from '@/session/codeSignIn';
import { saveProfile } from '@/session/ownProfile';
import { SessionProvider } from '@/session/SessionProvider';
import { session } from '@/session/sessionState';
import { newPhoneNumber, TEST_CODE } from './testPhone';

const metrics = { frame: { x: 0, y: 0, width: 360, height: 640 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };

const Layout = () => (
  <SafeAreaProvider initialMetrics={metrics}>
    <LanguageProvider>
      <SessionProvider>
        <ChatsProvider>
          <Slot />
        </ChatsProvider>
      </SessionProvider>
    </LanguageProvider>
  </SafeAreaProvider>
);

export const appOf = (screens: Parameters<typeof inMemoryContext>[0]) =>
  inMemoryContext({ _layout: Layout, ...screens });

/** Signs a user in to the app that the test renders: a new one, unless `phone` belongs to an account of this device. */
export async function signIn(name = 'Awa', phone = newPhoneNumber()) {
  await requestCode(phone);
  await verifyCode(TEST_CODE);
  await saveProfile(name);
  return session.get().user!;
}
