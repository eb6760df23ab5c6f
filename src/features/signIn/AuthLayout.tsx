/** Layout of the sign-in screens. Redirects users who are already signed in. */
import { Redirect, Stack } from 'expo-router';
import { colors } from '@/foundation/ui/theme';
import { useSession } from '@/session/SessionProvider';

export function AuthLayout() {
  const { user, waitsForProfile } = useSession();
  if (user) return <Redirect href="/chats" />;
  if (waitsForProfile) return <Redirect href="/" />;
  return <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: colors.ground } }} />;
}
