import { Redirect } from 'expo-router';
import { useSession } from '@/session/SessionProvider';

/** Decides where a fresh start lands. */
export function StartRoute() {
  const { user, needsProfile } = useSession();
  if (user) return <Redirect href="/chats" />;
  return <Redirect href={needsProfile ? '/profile' : '/welcome'} />;
}
