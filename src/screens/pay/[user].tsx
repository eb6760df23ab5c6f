import { useLocalSearchParams } from 'expo-router';
import { walletView } from '@/features/wallet';

const PayLink = walletView('PayLink');

/** Where a link to pay one person lands. */
export default function PayLinkRoute() {
  const { user = '' } = useLocalSearchParams<{ user?: string }>();
  return <PayLink code={user} path={`/pay/${user}`} />;
}
