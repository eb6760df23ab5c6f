import { useLocalSearchParams } from 'expo-router';
import { shopView } from '@/features/shop';

const OrderScreen = shopView('OrderScreen');

export default function OrderRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <OrderScreen key={id} id={id} />;
}
