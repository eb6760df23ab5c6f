/** Rows of small choices that can be pushed sideways. */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/icons/Icon';
import { Tap } from '@/foundation/kit';
import { colors, fonts, fs, highContrast, isDark, radius } from '@/foundation/theme';

export const Chips = ({ children }: { children: ReactNode }) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    contentContainerStyle={styles.chips}
  >
    {children}
  </ScrollView>
);

export interface ChipProps {
  /** Spoken only, where there is nothing but an icon to see. */
  label: string;
  icon?: IconName;
  iconOnly?: boolean;
  /** Given, true or false, it makes the chip one of several to choose from. */
  chosen?: boolean;
  onPress: () => void;
  onLongPress?: () => void;
}

export function Chip({ label, icon, iconOnly = false, chosen, onPress, onLongPress }: ChipProps) {
  const color = chosen ? CHOSEN.color : colors.muted;
  return (
    <Tap
      role={chosen === undefined ? 'button' : 'radio'}
      aria-checked={chosen}
      aria-label={iconOnly ? label : undefined}
      delayLongPress={300}
      onPress={onPress}
      onLongPress={onLongPress}
      style={styles.target}
    >
      {({ pressed }) => (
        <View style={[styles.chip, chosen && styles.chosen, pressed && styles.pressed]}>
          {icon && <Icon name={icon} size={fs(16)} color={color} />}
          {!iconOnly && (
            <Text numberOfLines={1} style={[styles.label, { color }]}>
              {label}
            </Text>
          )}
        </View>
      )}
    </Tap>
  );
}

/** A tint is enough for most people; next to the deeper chips of the high contrast it would look like the weaker one. */
const CHOSEN = highContrast
  ? { back: colors.primary, color: isDark ? colors.ground : colors.white }
  : { back: colors.tint, color: colors.primary };

const styles = StyleSheet.create({
  chips: { gap: 8, paddingHorizontal: 16 },
  // A finger needs more room than the eye.
  target: { minHeight: 44, minWidth: 44, justifyContent: 'center', userSelect: 'none', outlineOffset: -2 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 32,
    maxWidth: 220,
    paddingHorizontal: 13,
    borderRadius: radius.pill,
    backgroundColor: colors.lineSoft,
  },
  chosen: { backgroundColor: CHOSEN.back },
  pressed: { opacity: 0.6 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), lineHeight: fs(18) },
});
