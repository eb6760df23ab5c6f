import { useLocalSearchParams } from 'expo-router';
import { walletView } from '@/features/wallet';

const AirtimeScreen = walletView('AirtimeScreen');

export default function AirtimeRoute() {
  const { type } = useLocalSearchParams<{ type?: string }>();
  return <AirtimeScreen isData={type === 'data'} />;
}
