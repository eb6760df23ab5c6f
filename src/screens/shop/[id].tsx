import { useLocalSearchParams } from 'expo-router';
import { shopView } from '@/features/shop';

const ShopLink = shopView('ShopLink');

/** Where the shop and product links of the app's own scheme land. */
export default function ShopLinkRoute() {
  const { id, p } = useLocalSearchParams<{ id?: string; p?: string }>();
  return <ShopLink owner={id} product={p} />;
}
