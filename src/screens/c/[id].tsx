import { type Href, Redirect, useLocalSearchParams } from 'expo-router';

const ID = /^[0-9a-f-]{36}$/;

/** Where the channel links of the web site land. */
export default function ChannelWebLinkRoute() {
  const { id = '' } = useLocalSearchParams<{ id?: string }>();
  const channel = id.toLowerCase();
  return <Redirect href={(ID.test(channel) ? `/channel/${channel}` : '/channels') as Href} />;
}
