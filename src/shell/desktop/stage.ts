import type { ViewStyle } from 'react-native';
import { colors } from '@/foundation/ui/theme';
import { useDesktop, useWideDiscover } from '@/foundation/ui/wideLayout';
import { isColumn, isColumnTab } from './sections';

const MAX_COLUMN_WIDTH = 840;

const whole: ViewStyle = { flex: 1, backgroundColor: colors.ground };
/** Extends `whole`, so that switching between the two styles leaves no old property behind. */
const column: ViewStyle = {
  ...whole,
  width: '100%',
  maxWidth: MAX_COLUMN_WIDTH,
  alignSelf: 'center',
  borderStartWidth: 1,
  borderEndWidth: 1,
  borderColor: colors.line,
};

/** The style around each screen of the root stack. */
export function useScreenStyle(): (route: string) => ViewStyle {
  const isWide = useDesktop();
  return (route) => (isWide && isColumn(route) ? column : whole);
}

/** Like `useScreenStyle`, for the content of a tab, which always covers the other tabs. */
export function useTabStyle(): (tab: string) => ViewStyle {
  const [isWide, isWideDiscover] = [useDesktop(), useWideDiscover()];
  return (tab) => (isWide && isColumnTab(tab, isWideDiscover) ? column : whole);
}
