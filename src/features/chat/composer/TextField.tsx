import { memo } from 'react';
import { StyleSheet, TextInput, type TextStyle, View } from 'react-native';
import { colors, fonts, fs } from '@/foundation/theme';
import type { ComposerCore } from './composerCore';
import { isSendKey } from './enterKey';
import { useFieldHeight } from './fieldHeight';

const LONGEST = 4000;

interface TextFieldProps {
  composer: ComposerCore;
  label: string;
}

/** Alone drawn anew by every keystroke. */
export const TextField = memo(function TextField({ composer, label }: TextFieldProps) {
  const { writer } = composer;
  const { text, caret } = writer.writing.use();
  const height = useFieldHeight(text, styles.text);
  return (
    <View style={styles.frame}>
      {height.measure}
      <TextInput
        ref={composer.input}
        multiline
        aria-label={label}
        placeholder={label}
        placeholderTextColor={colors.muted}
        selectionColor={colors.primary}
        maxLength={LONGEST}
        value={text}
        selection={caret ?? undefined}
        onChangeText={(next) => {
          if (next.length > text.length) composer.chat().room.sendTyping();
          writer.type(next);
        }}
        onSelectionChange={({ nativeEvent }) => writer.select(nativeEvent.selection)}
        onKeyPress={(event) => {
          if (isSendKey(event)) composer.send();
        }}
        onFocus={() => composer.open({ isAttaching: false })}
        style={[styles.text, styles.field, height.style]}
      />
    </View>
  );
});

const SMALLEST = 44;
const HIGHEST = 130;

const text: TextStyle = {
  minHeight: SMALLEST,
  maxHeight: HIGHEST,
  paddingHorizontal: 16,
  paddingTop: 11,
  paddingBottom: 11,
  fontFamily: fonts.body,
  fontSize: fs(16),
  lineHeight: fs(21),
};

const styles = StyleSheet.create({
  frame: {
    flex: 1,
    minWidth: 0,
    overflow: 'hidden',
    borderRadius: SMALLEST / 2,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    backgroundColor: colors.ground,
  },
  text,
  field: { color: colors.ink, textAlignVertical: 'center', outlineWidth: 0, scrollbarWidth: 'none' } as TextStyle,
});
