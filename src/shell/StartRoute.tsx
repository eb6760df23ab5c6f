import { Redirect } from 'expo-router';
import { ProfileWait } from '@/session/ProfileWait';
import { useSession } from '@/session/SessionProvider';

/** Chooses the first screen after a fresh start. */
export function StartRoute() {
  const { user, needsProfile, waitsForProfile } = useSession();
  if (user) return <Redirect href="/chats" />;
  if (waitsForProfile) return <ProfileWait />;
  return <Redirect href={needsProfile ? '/profile' : '/welcome'} />;
}
