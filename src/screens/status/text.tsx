import { useLocalSearchParams } from 'expo-router';
import { statusView } from '@/features/status';

const TextStatusScreen = statusView('TextStatusScreen');

export default function TextStatusRoute() {
  const { group } = useLocalSearchParams<{ group?: string }>();
  return <TextStatusScreen group={group} />;
}
