import { useLocalSearchParams } from 'expo-router';
import { scanView } from '@/features/scan';

const ScanScreen = scanView('ScanScreen');

export default function ScanRoute() {
  const { computer } = useLocalSearchParams<{ computer?: string }>();
  return <ScanScreen forComputer={computer === '1'} />;
}
