import { useLocalSearchParams } from 'expo-router';
import { callsView } from '@/features/calls';

const CallScreen = callsView('CallScreen');

export default function CallRoute() {
  return <CallScreen {...useLocalSearchParams<{ id: string }>()} />;
}
