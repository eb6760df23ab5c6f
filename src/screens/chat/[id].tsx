import { useLocalSearchParams } from 'expo-router';
import { ChatScreen } from '@/features/chat/ChatScreen';

export default function Chat() {
  const { id, pq, jump, jat } = useLocalSearchParams<{ id: string; pq?: string; jump?: string; jat?: string }>();
  return <ChatScreen id={id} pq={pq} jump={jump} jat={jat} />;
}
