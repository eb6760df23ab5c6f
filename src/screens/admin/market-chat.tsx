import { useLocalSearchParams } from 'expo-router';
import { adminView } from '@/features/admin';

const AdminMarketChat = adminView('AdminMarketChat');

export default function AdminMarketChatRoute() {
  const { conv } = useLocalSearchParams<{ conv?: string }>();
  return <AdminMarketChat key={conv} conv={conv} />;
}
