import { Redirect } from 'expo-router';
import { ProfileWait } from '@/session/ProfileWait';
import { useSession } from '@/session/SessionProvider';

/** Decides where a fresh start lands. */
export function StartRoute() {
  const { user, needsProfile, waitsForProfile } = useSession();
  if (user) return <Redirect href="/chats" />;
  if (waitsForProfile) return <ProfileWait />;
  return <Redirect href={needsProfile ? '/profile' : '/welcome'} />;
}
