import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { KeyboardRoom } from '../keyboard';
import { colors } from '../theme';

interface ScreenProps {
  children?: ReactNode;
  scroll?: boolean;
  /** Limits the content to a centred column in windows wider than a phone. */
  narrow?: boolean;
}

/** The frame of a form screen, which makes room for the keyboard. */
export function Screen({ children, scroll, narrow }: ScreenProps) {
  const content = narrow ? <View style={styles.column}>{children}</View> : children;
  return (
    <SafeAreaView style={styles.frame} edges={['top', 'bottom']}>
      <KeyboardRoom style={styles.fill}>
        {scroll ? (
          <ScrollView style={styles.fill} contentContainerStyle={styles.grow} keyboardShouldPersistTaps="handled">
            {content}
          </ScrollView>
        ) : (
          content
        )}
      </KeyboardRoom>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  frame: { flex: 1, backgroundColor: colors.ground },
  fill: { flex: 1 },
  grow: { flexGrow: 1 },
  column: { flexGrow: 1, flexShrink: 1, width: '100%', maxWidth: 440, alignSelf: 'center' },
});
