import { StyleSheet, Text, View } from 'react-native';
import { isolateNumber } from '@/i18n/isolateNumber';
import { Tap } from './kit';
import { hasLongWord } from './longWord';
import { colors, fonts, fs, radius, space } from './theme';

interface ChipsProps<T> {
  label: string;
  /** `color`: the brand colour of a company. */
  options: readonly { value: T; text: string; color?: string; disabled?: boolean }[];
  value: T | undefined;
  onChange: (value: T) => void;
  /** The label is already on the screen, or obvious, so only the screen reader needs it. */
  hidesLabel?: boolean;
  /** Number of equal columns. Without it, or if words are too long for three, each option is as wide as its text. */
  columns?: 2 | 3;
}

/** A choice between a few large boxes, such as networks or amounts. `ChipChoice` is the smaller form for many options. */
export function Chips<T extends string | number>({
  label,
  options,
  value,
  onChange,
  hidesLabel,
  columns: wanted,
}: ChipsProps<T>) {
  const columns = wanted === 3 && options.some(({ text }) => hasLongWord(text)) ? undefined : wanted;
  const width = columns && WIDTHS[columns];
  const missing = columns ? (columns - (options.length % columns)) % columns : 0;
  return (
    <View role="radiogroup" aria-label={label}>
      {!hidesLabel && <Text style={styles.title}>{label}</Text>}
      <View style={styles.row}>
        {options.map(({ value: own, text, color, disabled }) => {
          const checked = own === value;
          return (
            <Tap
              key={own}
              role="radio"
              aria-label={text}
              aria-checked={checked}
              disabled={disabled}
              onPress={() => onChange(own)}
              style={({ pressed }) => [
                styles.chip,
                width,
                checked && { borderColor: color ?? colors.primary },
                checked && !color && styles.checked,
                pressed && styles.pressed,
                disabled && styles.disabled,
              ]}
            >
              {color && <View style={[styles.dot, { backgroundColor: color }]} />}
              <Text style={styles.text}>{isolateNumber(text)}</Text>
            </Tap>
          );
        })}
        {Array.from({ length: missing }, (_, at) => (
          <View key={at} style={[styles.space, width]} />
        ))}
      </View>
    </View>
  );
}

/** Narrower than an equal share, because of the gaps. The boxes grow to fill the row. */
const WIDTHS = { 2: { flexBasis: '45%' }, 3: { flexBasis: '29%' } } as const;

const styles = StyleSheet.create({
  title: { marginBottom: 6, fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: space(2) },
  chip: {
    flexGrow: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    paddingHorizontal: space(3),
    borderRadius: radius.md,
    borderWidth: 2,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  space: { flexGrow: 1 },
  checked: { backgroundColor: colors.tint },
  pressed: { opacity: 0.8 },
  disabled: { opacity: 0.4 },
  dot: { width: 14, height: 14, borderRadius: 7 },
  text: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.ink, textAlign: 'center' },
});
