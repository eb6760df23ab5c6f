import { Redirect } from 'expo-router';
import { useEffect } from 'react';
import { rememberLink } from '@/foundation/links/deferredLink';
import { useSession } from '@/session/SessionProvider';

interface PayLinkProps {
  /** Of 12 signs, or the id of a person. */
  code: string;
  /** The address, which opens again once somebody has signed in. */
  path: string;
}

/** The screen that opens for a payment link. */
export function PayLink({ code, path }: PayLinkProps) {
  const { ready, user } = useSession();
  const isLost = ready && !user;
  useEffect(() => {
    if (isLost) rememberLink(path);
  }, [isLost, path]);
  if (!ready) return null;
  return <Redirect href={user ? { pathname: '/pay-confirm', params: { code } } : '/welcome'} />;
}
