import { Redirect } from 'expo-router';
import { Tabs } from 'expo-router/js-tabs';
import { colors } from '@/foundation/ui/theme';
import { useSession } from '@/session/SessionProvider';
import { TabBar, tabsInOrder } from './TabBar';

const options = { headerShown: false, sceneStyle: { backgroundColor: colors.ground } };

/** The home of whoever is signed in. */
export function TabsLayout() {
  const { user } = useSession();
  if (!user) return <Redirect href="/" />;
  return (
    <Tabs screenOptions={options} tabBar={(props) => <TabBar {...props} />}>
      {tabsInOrder().map(([name]) => (
        <Tabs.Screen key={name} name={name} />
      ))}
    </Tabs>
  );
}
