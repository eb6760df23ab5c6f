import { useRef, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { digitsOf } from '@/foundation/text/digits';
import { Tap } from '@/foundation/ui/kit';
import { colors, radius, space } from '@/foundation/ui/theme';

const BOXES = [0, 1, 2, 3, 4, 5];

interface PinInputProps {
  /** 0 to 6 digits. */
  value: string;
  onChange: (digits: string) => void;
  autoFocus?: boolean;
  /** What the screen reader says. */
  label: string;
}

/** Six boxes that fill with dots; the digits themselves never show. */
export function PinInput({ value, onChange, autoFocus, label }: PinInputProps) {
  const input = useRef<TextInput>(null);
  const [focused, setFocused] = useState(false);
  return (
    <View style={styles.field}>
      <Tap
        role="group"
        aria-label={label}
        tabIndex={-1}
        onPress={() => input.current?.focus()}
        style={[styles.row, leftToRight]}
      >
        {BOXES.map((box) => (
          <View key={box} style={[styles.box, box === value.length && (focused ? styles.typing : styles.next)]}>
            {box < value.length && <View style={styles.dot} />}
          </View>
        ))}
      </Tap>
      <TextInput
        ref={input}
        aria-label={label}
        value={value}
        onChangeText={(text) => onChange(digitsOf(text).slice(0, 6))}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        autoFocus={autoFocus}
        keyboardType="number-pad"
        secureTextEntry
        // Keeps browsers from offering to save the PIN as a password; the phone must not fill in a code from an SMS.
        autoComplete="one-time-code"
        importantForAutofill="no"
        caretHidden
        style={styles.input}
      />
    </View>
  );
}

/** Digits run from left to right in every language. */
const leftToRight = { direction: 'ltr' } as const;

const styles = StyleSheet.create({
  field: { alignSelf: 'center', maxWidth: '100%' },
  row: { flexDirection: 'row', justifyContent: 'center', gap: space(2), outlineWidth: 0 },
  box: {
    flexShrink: 1,
    width: 44,
    height: 54,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    borderWidth: 1.5,
    // The theme's line colour has too little contrast on a card.
    borderColor: `${colors.muted}66`,
    backgroundColor: colors.surface,
  },
  next: { borderColor: colors.primary },
  typing: { borderColor: colors.primary, boxShadow: `0px 0px 0px 4px ${colors.tint}` },
  dot: { width: 12, height: 12, borderRadius: 6, backgroundColor: colors.ink },
  input: { position: 'absolute', width: 1, height: 1, padding: 0, opacity: 0 },
});
