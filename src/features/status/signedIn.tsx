import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';
import { useSession } from '@/session/SessionProvider';

interface Owned {
  myId: string;
}

/** Makes a screen require a signed-in user, and remounts it when the account changes. */
export function signedIn<Props extends Owned>(View: ComponentType<Props>): ComponentType<Omit<Props, keyof Owned>> {
  return function SignedIn(props) {
    const { user } = useSession();
    if (!user) return <Redirect href="/welcome" />;
    const whole = { ...props, myId: user.id } as Props;
    return <View key={user.id} {...whole} />;
  };
}
