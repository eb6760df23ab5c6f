import type { ReactNode, Ref } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { useFocused } from '../focused';
import { Icon } from '../icons/Icon';
import { pressesMainButton } from '../mainButton';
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
          placeholderTextColor={colors.example}
          selectionColor={colors.primary}
          {...(!input.onSubmitEditing && !input.multiline && pressesMainButton)}
          {...input}
          {...handlers}
          // A lighter font, so that the example doesn't look like an entry.
          style={[styles.input, style, input.value === '' && styles.example]}
        />
      </View>
      {/* Always rendered, because screen readers announce only changes inside an existing live region. */}
      <View aria-live="polite">
        {!!error && (
          <View style={styles.problem}>
            <Icon name="alert" size={fs(16)} color={colors.danger} strokeWidth={2.2} />
            <Text style={styles.error}>{error}</Text>
          </View>
        )}
      </View>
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
  example: { fontFamily: fonts.body },
  // The frame has the colour of errors at all times, so the icon tells them apart.
  problem: { flexDirection: 'row', alignItems: 'flex-start', gap: 6, marginTop: 6 },
  error: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(14), color: colors.danger },
});
