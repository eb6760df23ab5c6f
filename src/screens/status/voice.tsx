import { useLocalSearchParams } from 'expo-router';
import { statusView } from '@/features/status';

const VoiceStatusScreen = statusView('VoiceStatusScreen');

export default function VoiceStatusRoute() {
  const { group } = useLocalSearchParams<{ group?: string }>();
  return <VoiceStatusScreen group={group} />;
}
