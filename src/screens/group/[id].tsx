import { useLocalSearchParams } from 'expo-router';
import { groupsView } from '@/features/groups';

const GroupInfoScreen = groupsView('GroupInfoScreen');

export default function GroupInfoRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <GroupInfoScreen key={id} id={id} />;
}
