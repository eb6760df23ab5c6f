import type { ViewStyle } from 'react-native';
import { colors } from '@/foundation/ui/theme';
import { useDesktop, useWideDiscover } from '@/foundation/ui/wideLayout';
import { isColumn, isColumnTab } from './sections';

const WIDEST = 840;

const whole: ViewStyle = { flex: 1, backgroundColor: colors.ground };
/** Has the properties of `whole` too, so that crossing the width leaves nothing behind. */
const column: ViewStyle = {
  ...whole,
  width: '100%',
  maxWidth: WIDEST,
  alignSelf: 'center',
  borderStartWidth: 1,
  borderEndWidth: 1,
  borderColor: colors.line,
};

/** What lies around the content of a screen of the root stack. */
export function useScreenStyle(): (route: string) => ViewStyle {
  const isWide = useDesktop();
  return (route) => (isWide && isColumn(route) ? column : whole);
}

/** The same inside a tab, which always covers the other ones. */
export function useTabStyle(): (tab: string) => ViewStyle {
  const [isWide, isWideDiscover] = [useDesktop(), useWideDiscover()];
  return (tab) => (isWide && isColumnTab(tab, isWideDiscover) ? column : whole);
}
