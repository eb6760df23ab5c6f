import { type Ref, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { useI18n } from '@/i18n/engine';
import { Icon } from '../icons/Icon';
import { colors, fonts, fs, radius, space } from '../theme';
import { IconButton } from './IconButton';

interface SearchFieldProps {
  ref?: Ref<TextInput>;
  /** The placeholder, and the text for the screen reader. */
  label: string;
  value: string;
  onChange: (text: string) => void;
  onFocusChange?: (isFocused: boolean) => void;
  /** Called by the keyboard's search key. */
  onSubmit?: () => void;
  autoFocus?: boolean;
}

/** The search field above a list, which filters while the user types. */
export function SearchField({ ref, label, value, onChange, onFocusChange, onSubmit, autoFocus }: SearchFieldProps) {
  const { t } = useI18n();
  const [focused, setFocused] = useState(false);
  const focus = (isFocused: boolean) => {
    setFocused(isFocused);
    onFocusChange?.(isFocused);
  };
  return (
    <View style={[styles.field, focused && styles.focused]}>
      <Icon name="search" size={fs(19)} color={colors.muted} />
      <TextInput
        ref={ref}
        autoFocus={autoFocus}
        value={value}
        onChangeText={onChange}
        placeholder={label}
        aria-label={label}
        placeholderTextColor={colors.example}
        selectionColor={colors.primary}
        returnKeyType="search"
        onSubmitEditing={onSubmit}
        autoCorrect={false}
        onFocus={() => focus(true)}
        onBlur={() => focus(false)}
        style={styles.input}
      />
      {!!value && <IconButton icon="close" label={t.clear} onPress={() => onChange('')} color={colors.muted} />}
    </View>
  );
}

const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2.5),
    minHeight: 46,
    marginHorizontal: space(4),
    paddingStart: space(3.5),
    borderRadius: radius.pill,
    backgroundColor: colors.surface,
  },
  focused: { boxShadow: `0px 0px 0px 2px ${colors.tint}` },
  input: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingVertical: 6,
    paddingEnd: space(3.5),
    fontFamily: fonts.body,
    fontSize: fs(16),
    color: colors.ink,
    // The frame shows the focus instead.
    outlineWidth: 0,
    // A browser would cut off a long placeholder in the middle of a letter. The phone shortens it by itself.
    ...({ textOverflow: 'ellipsis' } as object),
  },
});
