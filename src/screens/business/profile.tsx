import { useLocalSearchParams } from 'expo-router';
import { shopView } from '@/features/shop';

const ShopProfileScreen = shopView('ShopProfileScreen');

export default function ShopProfileRoute() {
  const { owner = '' } = useLocalSearchParams<{ owner?: string }>();
  return <ShopProfileScreen key={owner} owner={owner} />;
}
