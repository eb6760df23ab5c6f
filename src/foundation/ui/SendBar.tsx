/*
 * Lets the user write a text and send it with the button or, where `isSendKey` allows it, with
 * Enter. The caller holds the text: typing goes out through `onChange`, comes back as `value`, and
 * that value also sets the field's height. `onSend` carries no text, so the caller sends what it
 * holds and clears it. Both ways of sending obey the same two conditions, an empty text and
 * `busy`.
 */
import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, TextInput, type TextStyle, View } from 'react-native';
import { useI18n } from '@/i18n/engine';
import { isSendKey } from './enterKey';
import { useFieldHeight } from './fieldHeight';
import { Tap } from './kit';
import { DISC, Disc } from './kit/Disc';
import { limitedText } from './limitedText';
import { colors, fonts, fs, space } from './theme';

const MAX_LENGTH = 4000;

interface SendBarProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** Sending is in progress. The user can type meanwhile, but not send again. */
  busy: boolean;
  /** The user can send without a text, such as an attachment alone. */
  mayBeEmpty?: boolean;
  onSend: () => void;
  autoFocus?: boolean;
  /** Buttons before the field. */
  children?: ReactNode;
}

/** The bar below a conversation: a text field that grows, and a round send button. */
export function SendBar({
  label,
  value,
  onChange,
  busy,
  mayBeEmpty = false,
  onSend,
  autoFocus,
  children,
}: SendBarProps) {
  const { t } = useI18n();
  // The hidden copy must have the same font, padding and line height as the field, or the lines
  // would break elsewhere and the height would be wrong. So both use `styles.text`.
  const height = useFieldHeight(value, styles.text);
  // A text of spaces or line breaks alone counts as empty, unless `mayBeEmpty` is set.
  const isOff = !mayBeEmpty && !value.trim();
  return (
    <View style={styles.bar}>
      {children}
      <View style={styles.frame}>
        {height.measure}
        <TextInput
          multiline
          autoFocus={autoFocus}
          aria-label={label}
          placeholder={label}
          placeholderTextColor={colors.example}
          selectionColor={colors.primary}
          {...limitedText(MAX_LENGTH, value, onChange, t)}
          onKeyPress={(event) => {
            // `isSendKey` comes first because in the browser it also suppresses the line break:
            // Enter on an empty or busy bar then does nothing. The key bypasses the button's
            // `disabled`, so both conditions are checked again here.
            if (isSendKey(event) && !isOff && !busy) onSend();
          }}
          style={[styles.text, styles.field, height.style]}
        />
      </View>
      <Tap
        role="button"
        aria-label={t.send}
        aria-busy={busy}
        aria-disabled={isOff || busy}
        disabled={isOff || busy}
        onPress={onSend}
        style={({ pressed }) => [isOff && !busy && styles.off, pressed && styles.pressed]}
      >
        {busy ? (
          <View style={styles.busy}>
            <ActivityIndicator color={colors.white} />
          </View>
        ) : (
          <Disc icon="send" />
        )}
      </Tap>
    </View>
  );
}

const MIN_HEIGHT = 44;

/**
 * In the browser `minHeight` is also the field's height until the copy has been measured.
 * `maxHeight` caps the measured height: at 300 the field stays 140 high and scrolls.
 */
const text: TextStyle = {
  minHeight: MIN_HEIGHT,
  maxHeight: 140,
  paddingHorizontal: 16,
  paddingTop: 11,
  paddingBottom: 11,
  fontFamily: fonts.body,
  fontSize: fs(16),
  lineHeight: fs(21),
};

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'flex-end', gap: space(2), padding: space(2) },
  frame: {
    flex: 1,
    minWidth: 0,
    overflow: 'hidden',
    borderRadius: MIN_HEIGHT / 2,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    backgroundColor: colors.ground,
  },
  text,
  field: { color: colors.ink, textAlignVertical: 'center', outlineWidth: 0, scrollbarWidth: 'none' } as TextStyle,
  off: { opacity: 0.45 },
  pressed: { transform: [{ scale: 0.92 }] },
  busy: {
    width: DISC,
    height: DISC,
    borderRadius: DISC / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
});
