import { useLocalSearchParams } from 'expo-router';
import { legalView } from '@/features/settings';

const LegalDocScreen = legalView('LegalDocScreen');

export default function LegalDocRoute() {
  const { doc } = useLocalSearchParams<{ doc: string }>();
  return <LegalDocScreen doc={doc} />;
}
