import type { Ref } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';

/** A labelled text field. `multiline` makes it taller. */
export const Input = ({ label, ...input }: TextInputProps & { label: string; ref?: Ref<TextInput> }) => (
  <View style={styles.whole}>
    <Text style={styles.label}>{label}</Text>
    <TextInput
      aria-label={label}
      selectionColor={colors.primary}
      {...input}
      style={[styles.input, input.multiline && styles.tall]}
    />
  </View>
);

const styles = StyleSheet.create({
  whole: { gap: space(1.5) },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft },
  input: {
    minHeight: 46,
    paddingHorizontal: space(3.5),
    paddingVertical: space(2.5),
    borderRadius: radius.md,
    borderWidth: 1.5,
    borderColor: colors.line,
    fontFamily: fonts.body,
    fontSize: fs(16),
    color: colors.ink,
    outlineColor: colors.primary,
    // The scroll view would clip an outline outside the field.
    outlineOffset: -2,
  },
  tall: { minHeight: 90, textAlignVertical: 'top' },
});
