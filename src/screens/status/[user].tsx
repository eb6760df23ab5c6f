import { useLocalSearchParams } from 'expo-router';
import { statusView } from '@/features/status';

const StatusViewerScreen = statusView('StatusViewerScreen');

export default function StatusRoute() {
  const { user = '', m, start } = useLocalSearchParams<{ user?: string; m?: string; start?: string }>();
  return <StatusViewerScreen key={`${user} ${m} ${start}`} who={user} moments={m === '1' ? { start } : undefined} />;
}
