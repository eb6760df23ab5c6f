/** Building blocks of settings pages: cards of rows that open a screen, show a value or switch something. */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '../icons/Icon';
import { colors, fonts, fs, radius, space } from '../theme';
import { Tap } from './Tap';

export function Card({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <View>
      {!!title && (
        <Text role="heading" aria-level={2} style={styles.heading}>
          {title}
        </Text>
      )}
      <View style={styles.card}>{children}</View>
    </View>
  );
}

interface RowProps {
  icon?: IconName;
  title: string;
  value?: string;
  /** Without it, the row can't be pressed. */
  onPress?: () => void;
  /** Replaces the arrow at the end. */
  right?: ReactNode;
  /** The row deletes or ends something. */
  danger?: boolean;
  /** Highlights the value as a warning. */
  warn?: boolean;
  /** If given, true or false, the row is one of several to choose from. */
  checked?: boolean;
}

function Naming({ icon, title, value, danger, warn }: Omit<RowProps, 'onPress' | 'right' | 'checked'>) {
  return (
    <>
      {icon && (
        <View style={styles.tile}>
          <Icon name={icon} size={20} color={danger ? colors.danger : colors.primary} />
        </View>
      )}
      <View style={styles.texts}>
        <Text style={[styles.title, danger && styles.danger]}>{title}</Text>
        {!!value && <Text style={[styles.value, warn && styles.danger]}>{value}</Text>}
      </View>
    </>
  );
}

export function Row({ icon, title, value, onPress, right, danger = false, warn = false, checked }: RowProps) {
  const isChoice = checked !== undefined;
  const mark = isChoice ? (
    <Icon name={checked ? 'checkCircle' : 'circle'} size={22} color={checked ? colors.primary : colors.muted} />
  ) : (
    onPress && !danger && <Icon name="chevron" size={18} color={colors.muted} />
  );
  return (
    <Tap
      role={isChoice ? 'radio' : 'button'}
      aria-checked={checked}
      aria-disabled={!onPress}
      disabled={!onPress}
      onPress={() => onPress?.()}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Naming icon={icon} title={title} value={value} danger={danger} warn={warn} />
      {right ?? mark}
    </Tap>
  );
}

interface ToggleRowProps {
  icon?: IconName;
  title: string;
  hint?: string;
  value: boolean;
  onChange: (on: boolean) => void;
  disabled?: boolean;
}

/** The whole row is the switch, for touch and for the screen reader. */
export function ToggleRow({ icon, title, hint, value, onChange, disabled = false }: ToggleRowProps) {
  return (
    <Tap
      role="switch"
      aria-checked={value}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onChange(!value)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <Naming icon={icon} title={title} value={hint} />
      <SwitchMark on={value} />
    </Tap>
  );
}

/** Only the visible part of a switch. The control around it handles presses and the screen reader. */
export const SwitchMark = ({ on }: { on: boolean }) => (
  <View style={[styles.track, on && styles.on]}>
    <View style={styles.thumb} />
  </View>
);

/** A line between two rows, aligned with their texts. Rows without icons need an `inset` of 16. */
export function Sep({ inset = 68 }: { inset?: number }) {
  return <View style={[styles.line, { marginStart: inset }]} />;
}

const styles = StyleSheet.create({
  heading: {
    fontFamily: fonts.bodyBold,
    fontSize: fs(13),
    color: colors.muted,
    textTransform: 'uppercase',
    alignSelf: 'flex-start',
    marginHorizontal: space(3),
    marginBottom: space(2),
  },
  card: { borderRadius: radius.lg, backgroundColor: colors.surface, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 60,
    paddingHorizontal: 16,
    paddingVertical: 10,
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  disabled: { opacity: 0.5 },
  tile: {
    width: 38,
    height: 38,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  // Aligns a text with the start of the row, even if its script runs in the other direction.
  texts: { flex: 1, gap: 2, alignItems: 'flex-start' },
  title: { maxWidth: '100%', fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
  value: { maxWidth: '100%', fontFamily: fonts.body, fontSize: fs(14), color: colors.muted },
  danger: { color: colors.danger },
  track: {
    width: 48,
    height: 28,
    borderRadius: 14,
    padding: 3,
    alignItems: 'flex-start',
    backgroundColor: colors.line,
  },
  on: { alignItems: 'flex-end', backgroundColor: colors.primary },
  thumb: { width: 22, height: 22, borderRadius: 11, backgroundColor: colors.white },
  line: { height: 1, backgroundColor: colors.line },
});
