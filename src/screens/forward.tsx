import { useLocalSearchParams } from 'expo-router';
import { chatView } from '@/features/chat';

const ForwardScreen = chatView('ForwardScreen');

export default function ForwardRoute() {
  const { ids = '' } = useLocalSearchParams<{ ids?: string }>();
  return <ForwardScreen ids={ids.split(',')} />;
}
