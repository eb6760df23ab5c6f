import { Redirect, useLocalSearchParams } from 'expo-router';

/** Where a link to pay one person lands. */
export default function PayLinkRoute() {
  const { user: code = '' } = useLocalSearchParams<{ user?: string }>();
  return <Redirect href={{ pathname: '/pay-confirm', params: { code } }} />;
}
