import { useLocalSearchParams } from 'expo-router';
import { groupsView } from '@/features/groups';

const JoinScreen = groupsView('JoinScreen');

export default function JoinRoute() {
  const { code } = useLocalSearchParams<{ code: string }>();
  return <JoinScreen key={code} code={code} />;
}
