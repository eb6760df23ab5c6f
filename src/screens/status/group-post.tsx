import { useLocalSearchParams } from 'expo-router';
import { statusView } from '@/features/status';

const GroupStatusPostScreen = statusView('GroupStatusPostScreen');

export default function GroupStatusPostRoute() {
  const { group = '' } = useLocalSearchParams<{ group?: string }>();
  return <GroupStatusPostScreen group={group} />;
}
