/** A row of small choices that scrolls sideways. */
import { type ReactNode, useEffect, useRef } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useI18n } from '@/i18n/engine';
import { isRtlLang } from '@/i18n/languages';
import { Icon, type IconName } from './icons/Icon';
import { Tap } from './kit';
import { menuHandlers } from './menuHandlers';
import { colors, fonts, fs, highContrast, isDark, radius } from './theme';
import { scrollByWheel } from './wheelRow';
import { useDesktop } from './wideLayout';

interface ChipRowProps {
  /** Scrolls to the end when the row grows. */
  showsEnd?: boolean;
  /** Stays one line in a wide window too, where others wrap. */
  oneLine?: boolean;
  children: ReactNode;
}

export function ChipRow({ showsEnd = false, oneLine = false, children }: ChipRowProps) {
  const row = useRef<ScrollView>(null);
  const isRtl = isRtlLang(useI18n().lang);
  useEffect(() => scrollByWheel(row.current), []);
  if (useDesktop() && !oneLine) return <View style={[styles.chips, styles.wrapped]}>{children}</View>;
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.chips}
      // Scroll positions count from the left in every reading direction.
      onContentSizeChange={(width) => showsEnd && row.current?.scrollTo({ x: isRtl ? -width : width })}
    >
      {children}
    </ScrollView>
  );
}

interface ChipProps {
  /** If the chip shows only an icon, only the screen reader uses the label. */
  label: string;
  icon?: IconName;
  iconOnly?: boolean;
  /** If given, true or false, the chip is one of several to choose from. */
  chosen?: boolean;
  /** A second tap clears the choice, or several chips can be chosen. */
  toggles?: boolean;
  chosenLook?: { back: string; color: string };
  onPress: () => void;
  onLongPress?: () => void;
}

export function Chip({ label, chosen, onPress, ...props }: ChipProps) {
  const { icon, iconOnly = false, toggles = false, chosenLook = CHOSEN, onLongPress } = props;
  const color = chosen ? chosenLook.color : colors.muted;
  const filled = chosen && { borderColor: chosenLook.back, backgroundColor: chosenLook.back };
  return (
    <Tap
      role={chosen === undefined || toggles ? 'button' : 'radio'}
      aria-checked={toggles ? undefined : chosen}
      aria-pressed={toggles ? chosen : undefined}
      aria-label={iconOnly ? label : undefined}
      delayLongPress={300}
      onPress={onPress}
      {...(onLongPress && menuHandlers(onLongPress))}
      style={[styles.target, iconOnly && styles.roundTarget]}
    >
      {({ pressed }) => (
        <View style={[styles.chip, iconOnly && styles.round, filled, pressed && styles.pressed]}>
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

const CHOSEN = highContrast
  ? { back: colors.primary, color: isDark ? colors.ground : colors.white }
  : { back: colors.tint, color: isDark ? colors.ink : colors.primary };

const styles = StyleSheet.create({
  chips: { columnGap: 6, paddingHorizontal: 16 },
  wrapped: { flexDirection: 'row', flexWrap: 'wrap' },
  // The touch area is larger than the visible chip.
  target: { minHeight: 44, minWidth: 44, justifyContent: 'center', userSelect: 'none', outlineOffset: -2 },
  // The invisible part may reach into the gap behind it, or the row would wrap or scroll for it.
  roundTarget: { marginEnd: -12 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 32,
    maxWidth: 280,
    paddingHorizontal: 11,
    borderRadius: radius.pill,
    // Only the chosen chip is filled, so that it stands out.
    borderWidth: 1,
    borderColor: colors.line,
  },
  round: { alignSelf: 'flex-start', width: 32, paddingHorizontal: 0 },
  pressed: { opacity: 0.6 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), lineHeight: fs(18) },
});
