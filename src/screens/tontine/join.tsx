import { useLocalSearchParams } from 'expo-router';
import { tontineView } from '@/features/tontine';

const JoinTontine = tontineView('JoinTontine');

export default function JoinRoute() {
  return <JoinTontine code={useLocalSearchParams<{ code?: string }>().code} />;
}
