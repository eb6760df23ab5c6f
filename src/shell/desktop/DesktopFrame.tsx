import { DefaultTheme, ThemeProvider, usePathname, useSegments } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { HideBackContext } from '@/foundation/ui/kit';
import { useEscape } from '@/foundation/ui/sheets/escapeKey';
// Sheets load when the first of them opens, which must know already where it was asked for.
import '@/foundation/ui/sheets/pressPlace';
import { colors } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useSession } from '@/session/SessionProvider';
import { SettingsNav } from './SettingsNav';
import { Sidebar } from './Sidebar';
import { activeKey, isFrameless } from './sections';
import { isSettingsPage } from './settingsPages';
import { stepBack } from './stepBack';

/** What shows beside a screen that is narrower than its stage. */
const THEME = { ...DefaultTheme, colors: { ...DefaultTheme.colors, background: colors.ground } };

/**
 * Puts the sections of the app beside its screens on a wide window. The screens keep their place in the tree whatever the
 * width, so that nothing on them is lost when a window is made smaller.
 */
export function DesktopFrame({ children }: { children: ReactNode }) {
  const isWide = useDesktop();
  const { user } = useSession();
  const [first]: (string | undefined)[] = useSegments();
  const path = usePathname();
  const isFramed = isWide && !!user && !isFrameless(first);
  const active = activeKey(path);
  // A call or a question about keys is not left by one key.
  useEscape(isFramed || (isWide && (first === 'legal' || first === 'media')), stepBack, { isLast: true });
  return (
    <View style={styles.frame}>
      {isFramed && <Sidebar active={active} />}
      {isFramed && active === 'me' && <SettingsNav path={path} />}
      <View style={styles.stage}>
        <ThemeProvider value={THEME}>
          <HideBackContext value={isFramed && isSettingsPage(path)}>{children}</HideBackContext>
        </ThemeProvider>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1, flexDirection: 'row', backgroundColor: colors.ground },
  stage: { flex: 1, minWidth: 0 },
});
