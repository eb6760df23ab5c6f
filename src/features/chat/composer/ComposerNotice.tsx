import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { barStyle } from './barStyle';

interface ComposerNoticeProps {
  text: string;
  action?: string;
  onAction?: () => void;
}

/** Replaces the composer and says why the user can't write here. */
export function ComposerNotice({ text, action, onAction }: ComposerNoticeProps) {
  return (
    <View style={[barStyle, styles.notice]}>
      <Text style={styles.text}>{text}</Text>
      {!!action && (
        <Tap
          role="button"
          onPress={() => onAction?.()}
          style={({ pressed }) => [styles.action, pressed && styles.pressed]}
        >
          <Text style={styles.label}>{action}</Text>
        </Tap>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  notice: { alignItems: 'center', paddingHorizontal: 20, paddingVertical: 14 },
  text: {
    fontFamily: fonts.bodyMedium,
    fontSize: fs(15),
    lineHeight: fs(21),
    color: colors.muted,
    textAlign: 'center',
  },
  action: { minHeight: 44, paddingHorizontal: 16, justifyContent: 'center', marginBottom: -10 },
  pressed: { opacity: 0.6 },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.primary },
});
