import { useLocalSearchParams } from 'expo-router';
import { tontineView } from '@/features/tontine';

const SponsorScreen = tontineView('SponsorScreen');

export default function SponsorRoute() {
  return <SponsorScreen code={useLocalSearchParams<{ code?: string }>().code} />;
}
