import { useLocalSearchParams } from 'expo-router';
import { shopView } from '@/features/shop';

const CatalogueScreen = shopView('CatalogueScreen');

export default function CatalogueRoute() {
  const { owner = '', name, p } = useLocalSearchParams<{ owner?: string; name?: string; p?: string }>();
  return <CatalogueScreen key={`${owner} ${p}`} owner={owner} name={name} p={p} />;
}
