import { DefaultTheme, ThemeProvider, useGlobalSearchParams, usePathname, useSegments } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { HideBackContext } from '@/foundation/ui/kit';
import { useEscape } from '@/foundation/ui/sheets/escapeKey';
// Sheets load only when the first one opens. This module must already have recorded the press that opened it.
import '@/foundation/ui/sheets/pressPlace';
import { colors } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useSession } from '@/session/SessionProvider';
import { usePageFocus } from '../pageFocus';
import { SettingsNav } from './SettingsNav';
import { Sidebar } from './Sidebar';
import { activeKey, isFrameless } from './sections';
import { isSettingsPage } from './settingsPages';
import { stepBack } from './stepBack';

/** The background beside a screen that is narrower than its area. */
const THEME = { ...DefaultTheme, colors: { ...DefaultTheme.colors, background: colors.ground } };

/**
 * Shows the app's sections beside its screens in a wide window. The screens keep their place in the component tree at
 * every width, so that resizing the window loses nothing on them.
 */
export function DesktopFrame({ children }: { children: ReactNode }) {
  const isWide = useDesktop();
  const { user } = useSession();
  const [first]: (string | undefined)[] = useSegments();
  const path = usePathname();
  const isFramed = isWide && !!user && !isFrameless(first);
  const { owner } = useGlobalSearchParams<{ owner?: string }>();
  const active = activeKey(path, !!owner && owner !== user?.id);
  usePageFocus(path);
  // A single key press must not leave a call or a question about keys.
  useEscape(isFramed || (isWide && (first === 'legal' || first === 'media')), stepBack, { isLast: true });
  return (
    <View style={styles.frame}>
      {isFramed && <Sidebar active={active} />}
      {isFramed && active === 'me' && <SettingsNav path={path} />}
      <View role="main" style={styles.stage}>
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
