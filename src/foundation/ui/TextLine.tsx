import type { ReactNode } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { useFocused } from './focused';
import { pressesMainButton } from './mainButton';
import { colors, fonts, fs, radius, space } from './theme';

interface TextLineProps extends Omit<TextInputProps, 'style'> {
  /** Text for the screen reader. Also the placeholder, unless `placeholder` is given. */
  label: string;
  /** Shown after the typed text, such as a currency. */
  suffix?: string;
  /** A button at the end. */
  children?: ReactNode;
}

/** A compact form field whose label is its placeholder. */
export function TextLine({ label, suffix, children, multiline, onFocus, onBlur, ...input }: TextLineProps) {
  const [focused, handlers] = useFocused({ onFocus, onBlur });
  return (
    <View style={[styles.field, focused && styles.focused]}>
      <TextInput
        aria-label={label}
        placeholder={label}
        placeholderTextColor={colors.example}
        selectionColor={colors.primary}
        multiline={multiline}
        {...(!input.onSubmitEditing && !multiline && pressesMainButton)}
        {...input}
        {...handlers}
        style={[styles.input, multiline && styles.long]}
      />
      {!!suffix && <Text style={styles.suffix}>{suffix}</Text>}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 54,
    borderWidth: 2,
    borderColor: colors.primary,
    borderRadius: radius.md,
    backgroundColor: colors.surface,
  },
  focused: { boxShadow: `0px 0px 0px 4px ${colors.tint}` },
  input: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: space(4),
    paddingVertical: space(3),
    fontFamily: fonts.body,
    fontSize: fs(16),
    color: colors.ink,
    // The frame shows the focus instead.
    outlineWidth: 0,
  },
  long: { minHeight: 76, maxHeight: 200, lineHeight: fs(22), textAlignVertical: 'top' },
  suffix: { paddingEnd: space(4), fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.muted },
});
