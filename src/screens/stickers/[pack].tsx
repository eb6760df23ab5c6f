import { useLocalSearchParams } from 'expo-router';
import { stickersView } from '@/features/stickers';

const PackScreen = stickersView('PackScreen');

export default function PackRoute() {
  const { pack = '' } = useLocalSearchParams<{ pack?: string }>();
  return <PackScreen key={pack} id={pack} />;
}
