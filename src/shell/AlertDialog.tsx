import { useEffect } from 'react';
import { type AlertButton, Modal, ScrollView, StyleSheet, Text, View } from 'react-native';
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { dismissal, type QueuedAlert } from '@/foundation/alerts';
import { dropHeldClick } from '@/foundation/ui/dropClick';
import { Tap } from '@/foundation/ui/kit/Tap';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';

/** Longer labels do not fit side by side on a small phone. */
const MAX_SIDE_BY_SIDE_LENGTH = 16;
const OPENING = { duration: 160, easing: Easing.out(Easing.quad) };

interface AlertDialogProps {
  alert: QueuedAlert;
  close: (action?: () => void) => void;
}

export function AlertDialog({ alert, close }: AlertDialogProps) {
  const { title, message, buttons } = alert;
  const stacked = buttons.length > 2 || buttons.some(({ text = '' }) => text.length > MAX_SIDE_BY_SIDE_LENGTH);
  const dismiss = () => {
    const way = dismissal(alert);
    if (way) close(way.action);
  };

  useEffect(dropHeldClick, []);
  const open = useSharedValue(reduceMotion() ? 1 : 0);
  useEffect(() => {
    if (open.value < 1) open.value = withTiming(1, OPENING);
  }, [open]);
  const fade = useAnimatedStyle(() => ({ opacity: open.value }));
  const rise = useAnimatedStyle(() => ({ opacity: open.value, transform: [{ scale: 0.94 + 0.06 * open.value }] }));

  return (
    <Modal
      aria-label={title || message}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="none"
      onRequestClose={dismiss}
    >
      <View style={styles.window}>
        <Animated.View accessibilityRole="alert" style={[styles.box, rise]}>
          <ScrollView style={styles.texts} bounces={false} contentContainerStyle={styles.textsInside}>
            {!!title && <Text style={styles.title}>{title}</Text>}
            {!!message && <Text style={title ? styles.message : styles.loneMessage}>{message}</Text>}
          </ScrollView>
          <View style={stacked ? styles.stack : styles.row}>
            {buttons.map((button, index) => (
              <Choice key={index} button={button} stacked={stacked} onPress={() => close(button.onPress)} />
            ))}
          </View>
        </Animated.View>
        {/* Only for touch: keyboards and screen readers use the buttons. Lies behind the box, but comes last. */}
        <Animated.View aria-hidden importantForAccessibility="no-hide-descendants" style={[styles.backdrop, fade]}>
          <Tap tabIndex={-1} onPress={dismiss} style={styles.outside} />
        </Animated.View>
      </View>
    </Modal>
  );
}

function Choice({ button, stacked, onPress }: { button: AlertButton; stacked: boolean; onPress: () => void }) {
  return (
    <Tap
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.button, stacked && styles.wide, pressed && styles.pressed]}
    >
      <Text
        numberOfLines={2}
        style={[
          styles.label,
          button.style === 'destructive' && styles.destructive,
          button.style === 'cancel' && styles.cancel,
        ]}
      >
        {button.text}
      </Text>
    </Tap>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space(6) },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: colors.overlay },
  outside: { flex: 1, cursor: 'auto' },
  box: {
    zIndex: 1,
    width: '100%',
    maxWidth: 420,
    maxHeight: '100%',
    padding: space(5),
    paddingTop: space(6),
    gap: space(5),
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
    boxShadow: '0px 16px 40px rgba(0,0,0,0.24)',
  },
  texts: { flexGrow: 0, flexShrink: 1 },
  textsInside: { gap: space(2), paddingHorizontal: space(1) },
  title: { fontFamily: fonts.display, fontSize: fs(20), color: colors.ink },
  message: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(22), color: colors.inkSoft },
  loneMessage: { fontFamily: fonts.bodyMedium, fontSize: fs(16.5), lineHeight: fs(24), color: colors.ink },
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: space(2) },
  stack: { gap: space(2) },
  button: {
    minHeight: 44,
    minWidth: 64,
    justifyContent: 'center',
    paddingHorizontal: space(4),
    paddingVertical: space(2),
    borderRadius: radius.pill,
  },
  wide: { backgroundColor: colors.tint },
  pressed: { opacity: 0.7 },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(15), color: colors.primary, textAlign: 'center' },
  destructive: { color: colors.danger },
  cancel: { color: colors.muted },
});
