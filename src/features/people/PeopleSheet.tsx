/** The window around a `PeoplePicker` that opens over a chat or a call. */
import type { ReactNode } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { IconButton } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

interface PeopleSheetProps {
  visible: boolean;
  onClose: () => void;
  children: ReactNode;
}

export function PeopleSheet({ visible, onClose, children }: PeopleSheetProps) {
  const { height } = useWindowDimensions();
  return (
    <SheetWindow visible={visible} onClose={onClose} style={styles.sheet}>
      <View style={[styles.content, { height: 0.82 * height }]}>{children}</View>
    </SheetWindow>
  );
}

interface PeopleSheetBarProps {
  title: string;
  onClose: () => void;
  /** A button at the end of the bar. */
  children?: ReactNode;
}

export function PeopleSheetBar({ title, onClose, children }: PeopleSheetBarProps) {
  const { t } = useI18n();
  return (
    <View style={styles.bar}>
      <IconButton icon="close" label={t.cancel} onPress={onClose} />
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // The search field has the default colour of sheets and would be invisible on it.
  sheet: { backgroundColor: colors.ground },
  content: { flexShrink: 1 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(1),
    paddingHorizontal: space(2),
    paddingBottom: space(2),
  },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.ink },
});
