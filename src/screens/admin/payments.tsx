import { useLocalSearchParams } from 'expo-router';
import { adminView } from '@/features/admin';

const AdminPayments = adminView('AdminPayments');

export default function AdminPaymentsRoute() {
  const { filter } = useLocalSearchParams<{ filter?: string }>();
  return <AdminPayments key={filter} filter={filter} />;
}
