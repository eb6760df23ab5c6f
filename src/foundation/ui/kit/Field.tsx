import type { ReactNode, Ref } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { useFocused } from '../focused';
import { colors, fonts, fs, radius, space } from '../theme';

export interface FieldProps extends TextInputProps {
  label: string;
  /** A text such as a dialling code, or a control such as a country button. */
  prefix?: ReactNode;
  error?: string | null;
  ref?: Ref<TextInput>;
}

/** A labelled input line. Passes all other props to the text input. */
export function Field({ label, prefix, error, style, onFocus, onBlur, ...input }: FieldProps) {
  const [focused, handlers] = useFocused({ onFocus, onBlur });
  const isPhone = input.keyboardType === 'phone-pad';
  return (
    <View>
      <Text style={styles.label}>{label}</Text>
      <View
        {...(isPhone && { dir: 'ltr' })}
        style={[styles.row, isPhone && leftToRight, !!error && styles.wrong, focused && styles.focused]}
      >
        {typeof prefix === 'string' ? <Text style={styles.prefix}>{prefix}</Text> : prefix}
        <TextInput
          aria-label={label}
          placeholderTextColor={colors.muted}
          selectionColor={colors.primary}
          {...input}
          {...handlers}
          style={[styles.input, style]}
        />
      </View>
      {/* Always rendered, because screen readers announce only changes inside an existing live region. */}
      <View aria-live="polite">{!!error && <Text style={styles.error}>{error}</Text>}</View>
    </View>
  );
}

/** A phone number reads from left to right in every language. The phone uses this style, and browsers use `dir`. */
const leftToRight = { direction: 'ltr' } as const;

const styles = StyleSheet.create({
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft, marginBottom: 6 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2.5),
    minHeight: 58,
    paddingHorizontal: space(4),
    borderRadius: radius.md,
    borderWidth: 2,
    borderColor: colors.primary,
    backgroundColor: colors.surface,
  },
  focused: { boxShadow: `0px 0px 0px 4px ${colors.tint}` },
  wrong: { borderColor: colors.danger },
  prefix: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.ink },
  input: {
    flex: 1,
    // Lets the field shrink beside a wide prefix on a narrow phone.
    minWidth: 0,
    alignSelf: 'stretch',
    paddingVertical: space(2),
    fontFamily: fonts.bodySemi,
    fontSize: fs(18),
    color: colors.ink,
    // The row shows the focus instead.
    outlineWidth: 0,
  },
  error: { fontFamily: fonts.bodyMedium, fontSize: fs(14), color: colors.danger, marginTop: 6 },
});
