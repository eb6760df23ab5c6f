import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useI18n } from '@/i18n/engine';
import { goBack } from '../../links/goBack';
import { colors, fonts, fs, space } from '../theme';
import { IconButton } from './IconButton';

export interface TopBarProps {
  title: string;
  /** For screens where the back button leads to an earlier step of the same screen. */
  onBack?: () => void;
  /** For a window over the screen: shows a close button instead of the back button. */
  closes?: boolean;
  /** Buttons at the end of the bar. */
  children?: ReactNode;
}

/** The bar of every screen that was opened from another one, with a back button and the title. */
export function TopBar({ title, onBack = goBack, closes, children }: TopBarProps) {
  const { t } = useI18n();
  return (
    <View style={styles.bar}>
      <IconButton
        icon={closes ? 'close' : 'back'}
        label={closes ? t.cancel : t.back}
        onPress={onBack}
        color={colors.ink}
      />
      <Text role="heading" numberOfLines={2} style={styles.title}>
        {title}
      </Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 56,
    gap: space(1),
    paddingVertical: space(1),
    paddingHorizontal: space(2),
  },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(19), lineHeight: fs(23), color: colors.ink },
});
