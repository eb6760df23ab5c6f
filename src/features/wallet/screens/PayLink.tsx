import { Redirect } from 'expo-router';
import { useEffect } from 'react';
import { rememberLink } from '@/foundation/links/deferredLink';
import { useSession } from '@/session/SessionProvider';

interface PayLinkProps {
  /** Payment code of 12 characters, or a user id. */
  code: string;
  /** Path of this link, which opens again after sign-in. */
  path: string;
}

/** Screen that opens for a payment link. */
export function PayLink({ code, path }: PayLinkProps) {
  const { ready, user } = useSession();
  const isLost = ready && !user;
  useEffect(() => {
    if (isLost) rememberLink(path);
  }, [isLost, path]);
  if (!ready) return null;
  return <Redirect href={user ? { pathname: '/pay-confirm', params: { code } } : '/welcome'} />;
}
