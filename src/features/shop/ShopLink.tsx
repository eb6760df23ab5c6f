import { Redirect } from 'expo-router';
import { useEffect } from 'react';
import { rememberLink } from '@/foundation/links/deferredLink';
import { useSession } from '@/session/SessionProvider';

const ID = /^[\da-f-]{36}$/i;

interface ShopLinkProps {
  owner?: string;
  product?: string;
  /** Path of this link, which opens again after sign-in. */
  path?: string;
}

/** Screen that opens for a link to a shop or product. */
export function ShopLink({ owner = '', product = '', path }: ShopLinkProps) {
  const { ready, user } = useSession();
  const isLost = ready && !user;
  useEffect(() => {
    if (isLost && path) rememberLink(path);
  }, [isLost, path]);
  if (!ready) return null;
  if (!user) return <Redirect href="/welcome" />;
  if (!ID.test(owner)) return <Redirect href="/shops" />;
  const opened = ID.test(product) ? `&p=${product.toLowerCase()}` : '';
  return <Redirect href={`/business/catalogue?owner=${owner.toLowerCase()}${opened}`} />;
}
