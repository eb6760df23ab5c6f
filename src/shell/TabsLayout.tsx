import { Redirect } from 'expo-router';
import { Tabs } from 'expo-router/js-tabs';
import { colors } from '@/foundation/ui/theme';
import { useSession } from '@/session/SessionProvider';
import { tabs } from './slots';
import { TabBar } from './TabBar';

const options = { headerShown: false, sceneStyle: { backgroundColor: colors.ground } };

/** The home of whoever is signed in. */
export function TabsLayout() {
  const { user } = useSession();
  if (!user) return <Redirect href="/" />;
  return (
    <Tabs screenOptions={options} tabBar={(props) => <TabBar {...props} />}>
      {tabs.all().map(([name]) => (
        <Tabs.Screen key={name} name={name} />
      ))}
    </Tabs>
  );
}
