import { useLocalSearchParams } from 'expo-router';
import { shopView } from '@/features/shop';

const ShopProfileScreen = shopView('ShopProfileScreen');

export default function ShopProfileRoute() {
  const { owner = '', review } = useLocalSearchParams<{ owner?: string; review?: string }>();
  return <ShopProfileScreen key={owner} owner={owner} isRating={review === '1'} />;
}
