import { Redirect, useIsFocused } from 'expo-router';
import { Tabs } from 'expo-router/js-tabs';
import type { ReactNode } from 'react';
import { View, type ViewStyle } from 'react-native';
import { colors } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useSession } from '@/session/SessionProvider';
import { useTabStyle } from './desktop/stage';
import { deskTabs, tabs } from './slots';
import { TabBar } from './TabBar';

const options = { headerShown: false, sceneStyle: { backgroundColor: colors.ground } };

/** The home screens of a signed-in user. */
export function TabsLayout() {
  const { user } = useSession();
  const isWide = useDesktop();
  const styleOf = useTabStyle();
  if (!user) return <Redirect href="/" />;
  return (
    <Tabs
      screenOptions={options}
      screenLayout={({ route, children }) => <Page style={styleOf(route.name)}>{children}</Page>}
      // In a wide window, the sidebar shows the sections.
      tabBar={(props) => (isWide ? null : <TabBar {...props} />)}
    >
      {[...tabs.all(), ...deskTabs.all()].map(([name]) => (
        <Tabs.Screen key={name} name={name} />
      ))}
    </Tabs>
  );
}

/** In the browser, the keyboard would also reach the tabs behind the open one. */
function Page({ style, children }: { style: ViewStyle; children: ReactNode }) {
  const inert = { inert: !useIsFocused() };
  return (
    <View {...inert} style={style}>
      {children}
    </View>
  );
}
