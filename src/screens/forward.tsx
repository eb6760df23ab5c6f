import { useLocalSearchParams } from 'expo-router';
import { ForwardScreen } from '@/features/chat/forward/ForwardScreen';

export default function ForwardRoute() {
  const { ids = '' } = useLocalSearchParams<{ ids?: string }>();
  return <ForwardScreen ids={ids.split(',')} />;
}
