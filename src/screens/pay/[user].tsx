import { useLocalSearchParams } from 'expo-router';
import { walletView } from '@/features/wallet';

const PayLink = walletView('PayLink');

/** Opened by links to pay one person. */
export default function PayLinkRoute() {
  const { user = '' } = useLocalSearchParams<{ user?: string }>();
  return <PayLink code={user} path={`/pay/${user}`} />;
}
