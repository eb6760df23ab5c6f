import { useLocalSearchParams } from 'expo-router';
import { shopView } from '@/features/shop';

const ShopLink = shopView('ShopLink');

/** Opened by shop and product links in the app's own URL scheme. */
export default function ShopLinkRoute() {
  const { id, p } = useLocalSearchParams<{ id?: string; p?: string }>();
  return <ShopLink owner={id} product={p} />;
}
