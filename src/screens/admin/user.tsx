import { useLocalSearchParams } from 'expo-router';
import { adminView } from '@/features/admin';

const AdminUserScreen = adminView('AdminUserScreen');

export default function AdminUserRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <AdminUserScreen key={id} id={id} />;
}
