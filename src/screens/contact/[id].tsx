import { useLocalSearchParams } from 'expo-router';
import { peopleView } from '@/features/people';

const ContactInfoScreen = peopleView('ContactInfoScreen');

export default function ContactInfoRoute() {
  const { id, conv } = useLocalSearchParams<{ id: string; conv?: string }>();
  return <ContactInfoScreen key={id} id={id} from={conv} />;
}
