import { useLocalSearchParams } from 'expo-router';
import { GroupInfoScreen } from '@/features/groups/GroupInfoScreen';

export default function GroupInfoRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <GroupInfoScreen key={id} id={id} />;
}
