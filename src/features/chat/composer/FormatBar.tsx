import { memo } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { keepKeyboard } from '@/foundation/ui/keepKeyboard';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { ComposerCore } from './composerCore';
import { FORMAT_BUTTONS, type FormatButton } from './formatting';

/** Buttons for bold, italics and so on, shown while text is selected. */
export const FormatBar = memo(function FormatBar({ composer }: { composer: ComposerCore }) {
  const { t } = useI18n();
  const { writer } = composer;
  const isShown = writer.selection.use(({ start, end }) => end > start);
  if (!isShown) return null;
  const apply = ({ format }: FormatButton) => {
    const { text } = writer.writing.get();
    const { start, end } = writer.selection.get();
    writer.insert(format(text, { start, end: Math.min(end, text.length) }));
    composer.focus();
  };
  return (
    <View {...keepKeyboard} role="toolbar" style={styles.bar}>
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.buttons}
      >
        {FORMAT_BUTTONS.map((button) => (
          <Tap
            key={button.spoken}
            role="button"
            aria-label={t[button.spoken]}
            onPress={() => apply(button)}
            style={({ pressed }) => [styles.button, pressed && styles.pressed]}
          >
            <Text allowFontScaling={false} style={[styles.label, button.look]}>
              {button.label}
            </Text>
          </Tap>
        ))}
      </ScrollView>
    </View>
  );
});

const styles = StyleSheet.create({
  bar: { paddingTop: 4 },
  buttons: { flexGrow: 1, justifyContent: 'space-between', paddingHorizontal: 8 },
  button: {
    minWidth: 42,
    height: 44,
    paddingHorizontal: 6,
    borderRadius: radius.sm,
    alignItems: 'center',
    justifyContent: 'center',
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.tint },
  label: { fontFamily: fonts.bodySemi, fontSize: 17, color: colors.inkSoft },
});
