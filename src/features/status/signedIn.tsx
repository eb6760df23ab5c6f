import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';
import { useSession } from '@/session/SessionProvider';

interface Owned {
  myId: string;
}

/** A screen that begins anew when another account takes over. */
export function signedIn<Props extends Owned>(View: ComponentType<Props>): ComponentType<Omit<Props, keyof Owned>> {
  return function SignedIn(props) {
    const { user } = useSession();
    if (!user) return <Redirect href="/welcome" />;
    const whole = { ...props, myId: user.id } as Props;
    return <View key={user.id} {...whole} />;
  };
}
