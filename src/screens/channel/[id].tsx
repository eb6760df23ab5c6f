import { useLocalSearchParams } from 'expo-router';
import { channelsView } from '@/features/channels';

const ChannelScreen = channelsView('ChannelScreen');

export default function ChannelRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <ChannelScreen key={id} id={id} />;
}
