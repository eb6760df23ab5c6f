import { useLocalSearchParams } from 'expo-router';
import { tontineView } from '@/features/tontine';

const TontineScreen = tontineView('TontineScreen');

export default function TontineRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <TontineScreen key={id} id={id} />;
}
