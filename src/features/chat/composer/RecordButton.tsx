import { memo, useState } from 'react';
import { type GestureResponderEvent, PanResponder, StyleSheet, View, type ViewStyle } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Disc } from '@/foundation/ui/kit/Disc';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { layoutDirection } from '@/platform/layoutDirection';
import type { VoiceNote } from './voiceNote';

/** The button stands at the end of the line, and the finger cancels by sliding back along it. */
const backOf = (dx: number) => (layoutDirection.isRightToLeft() ? dx : -dx);

function handlersFor(voice: VoiceNote) {
  return PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onPanResponderTerminationRequest: () => false,
    onPanResponderGrant: () => voice.press(Date.now()),
    onPanResponderMove: (_, { dx, dy }) => voice.slide(backOf(dx), -dy),
    onPanResponderRelease: () => voice.release(Date.now()),
    onPanResponderTerminate: voice.letGo,
  }).panHandlers;
}

export const RecordButton = memo(function RecordButton({ voice }: { voice: VoiceNote }) {
  const { t } = useI18n();
  const [handlers] = useState(() => handlersFor(voice));
  const isHeld = voice.view.use(({ mode }) => mode === 'hold');
  const up = voice.view.use(({ slid }) => slid.up);
  return (
    <View style={isHeld && styles.above}>
      {isHeld && (
        <View aria-hidden style={[styles.lock, { transform: [{ translateY: -Math.min(40, up / 2) }] }]}>
          <Icon name="lock" size={19} color={colors.primary} strokeWidth={2} />
          <Icon name="chevronUp" size={17} color={colors.muted} />
        </View>
      )}
      <View
        {...handlers}
        role="button"
        aria-label={t.record}
        accessibilityHint={t.holdToRecord}
        accessibilityActions={[{ name: 'activate', label: t.record }]}
        onAccessibilityAction={voice.startHandsFree}
        {...{ onClick: (event: GestureResponderEvent) => isWithoutFinger(event) && voice.startHandsFree() }}
        style={[styles.button, isHeld && styles.held]}
      >
        <Disc icon="mic" />
      </View>
    </View>
  );
});

/** Keyboards and screen readers press a button of the browser without a press and a release. */
const isWithoutFinger = ({ nativeEvent }: GestureResponderEvent) =>
  (nativeEvent as unknown as Partial<MouseEvent>).detail === 0;

const styles = StyleSheet.create({
  above: { zIndex: 2 },
  // The browser would scroll the page, select text or open its menu.
  button: { touchAction: 'none', userSelect: 'none', WebkitTouchCallout: 'none' } as ViewStyle,
  // Grows away from the corner of the screen.
  held: { transform: [{ translateX: layoutDirection.isRightToLeft() ? 5 : -5 }, { translateY: -6 }, { scale: 1.35 }] },
  lock: {
    position: 'absolute',
    bottom: 66,
    alignSelf: 'center',
    width: 40,
    paddingTop: 11,
    paddingBottom: 7,
    gap: 2,
    borderRadius: 20,
    alignItems: 'center',
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    elevation: 6,
    boxShadow: '0px 3px 14px rgba(0,0,0,0.16)',
  },
});
