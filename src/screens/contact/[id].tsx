import { useLocalSearchParams } from 'expo-router';
import { ContactInfoScreen } from '@/features/people/ContactInfoScreen';

export default function ContactInfoRoute() {
  const { id, conv } = useLocalSearchParams<{ id: string; conv?: string }>();
  return <ContactInfoScreen key={id} id={id} from={conv} />;
}
