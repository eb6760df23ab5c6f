/** Rows of small choices that can be pushed sideways. */
import { type ReactNode, useRef } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useI18n } from '@/i18n/engine';
import { isRtlLang } from '@/i18n/languages';
import { holding } from './holding';
import { Icon, type IconName } from './icons/Icon';
import { Tap } from './kit';
import { colors, fonts, fs, highContrast, isDark, radius } from './theme';
import { useDesktop } from './wideLayout';

interface ChipRowProps {
  /** The last ones are brought into sight when the row grows. */
  showsEnd?: boolean;
  children: ReactNode;
}

export function ChipRow({ showsEnd = false, children }: ChipRowProps) {
  const row = useRef<ScrollView>(null);
  const isRtl = isRtlLang(useI18n().lang);
  // A mouse can't push them.
  if (useDesktop()) return <View style={[styles.chips, styles.wrapped]}>{children}</View>;
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.chips}
      // Places are counted from the left, whichever way is read.
      onContentSizeChange={(width) => showsEnd && row.current?.scrollTo({ x: isRtl ? -width : width })}
    >
      {children}
    </ScrollView>
  );
}

interface ChipProps {
  /** Spoken only, where there is nothing but an icon to see. */
  label: string;
  icon?: IconName;
  iconOnly?: boolean;
  /** Given, true or false, it makes the chip one of several to choose from. */
  chosen?: boolean;
  /** A second tap takes the choice back, or more than one can be chosen. */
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
      {...(onLongPress && holding(onLongPress))}
      style={styles.target}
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
  // A finger needs more room than the eye.
  target: { minHeight: 44, minWidth: 44, justifyContent: 'center', userSelect: 'none', outlineOffset: -2 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 32,
    maxWidth: 280,
    paddingHorizontal: 11,
    borderRadius: radius.pill,
    // Only the chosen one is filled, so that it is found at a glance.
    borderWidth: 1,
    borderColor: colors.line,
  },
  round: { alignSelf: 'flex-start', width: 32, paddingHorizontal: 0 },
  pressed: { opacity: 0.6 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), lineHeight: fs(18) },
});
