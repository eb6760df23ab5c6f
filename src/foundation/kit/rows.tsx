/** What settings pages are made of: cards of rows that lead somewhere or show a value. */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/icons/Icon';
import { colors, fonts, fs, radius, space } from '@/foundation/theme';
import { Tap } from './Tap';

export function Card({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <View>
      {!!title && (
        <Text role="heading" style={styles.heading}>
          {title}
        </Text>
      )}
      <View style={styles.card}>{children}</View>
    </View>
  );
}

export interface RowProps {
  icon?: IconName;
  title: string;
  value?: string;
  /** Without it the row cannot be pressed. */
  onPress?: () => void;
  /** Stands at the end in place of the arrow. */
  right?: ReactNode;
  /** Deletes or ends something. */
  danger?: boolean;
  /** The value asks for attention. */
  warn?: boolean;
}

export function Row({ icon, title, value, onPress, right, danger = false, warn = false }: RowProps) {
  return (
    <Tap
      role="button"
      aria-disabled={!onPress}
      disabled={!onPress}
      onPress={() => onPress?.()}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {icon && (
        <View style={styles.tile}>
          <Icon name={icon} size={20} color={danger ? colors.danger : colors.primary} />
        </View>
      )}
      <View style={styles.texts}>
        <Text style={[styles.title, danger && styles.danger]}>{title}</Text>
        {!!value && <Text style={[styles.value, warn && styles.danger]}>{value}</Text>}
      </View>
      {right ?? (onPress && !danger && <Icon name="chevron" size={18} color={colors.muted} />)}
    </Tap>
  );
}

/** Between two rows. It starts where their texts do; 16 suits rows without icons. */
export function Sep({ inset = 68 }: { inset?: number }) {
  return <View style={[styles.line, { marginStart: inset }]} />;
}

const styles = StyleSheet.create({
  heading: {
    fontFamily: fonts.bodyBold,
    fontSize: fs(13),
    color: colors.muted,
    textTransform: 'uppercase',
    marginStart: space(3),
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
  tile: {
    width: 38,
    height: 38,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
  value: { fontFamily: fonts.body, fontSize: fs(14), color: colors.muted },
  danger: { color: colors.danger },
  line: { height: 1, backgroundColor: colors.line },
});
