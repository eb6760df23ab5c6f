import { Redirect, useLocalSearchParams } from 'expo-router';

/** Where a link with somebody's code lands. */
export default function PayCodeLinkRoute() {
  const { code = '' } = useLocalSearchParams<{ code?: string }>();
  return <Redirect href={{ pathname: '/pay-confirm', params: { code } }} />;
}
