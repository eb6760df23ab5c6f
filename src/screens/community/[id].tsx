import { useLocalSearchParams } from 'expo-router';
import { groupsView } from '@/features/groups';

const CommunityScreen = groupsView('CommunityScreen');

export default function CommunityRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <CommunityScreen key={id} id={id} />;
}
