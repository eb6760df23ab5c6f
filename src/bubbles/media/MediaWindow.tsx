import { StatusBar } from 'expo-status-bar';
import { type ReactNode, useEffect, useState } from 'react';
import { PanResponder, StyleSheet, Text, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import { OPEN_LOCK } from '../previews';
import { MediaActions } from './MediaActions';
import { noteFullScreen } from './onScreen';

interface MediaWindowProps {
  onClose: () => void;
  /** Drawn behind everything; black by default. */
  ground?: ReactNode;
  children: ReactNode;
}

/** The dark full-screen window for photos and videos. */
export function MediaWindow({ onClose, ground = <View style={styles.ground} />, children }: MediaWindowProps) {
  const { top, bottom } = useSafeAreaInsets();
  const [shield] = useState(makeShield);
  useEffect(noteFullScreen, []);
  return (
    <AppWindow
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType={motion('fade')}
      onRequestClose={onClose}
    >
      <StatusBar style="light" />
      <GestureHandlerRootView style={styles.window}>
        {ground}
        <View {...shield} style={[styles.window, { paddingTop: top, paddingBottom: bottom }]}>
          {children}
        </View>
      </GestureHandlerRootView>
    </AppWindow>
  );
}

/**
 * React events bubble from this window to the message that opened it. Without this shield a swipe would reply to the
 * message, and a right click would open its menu.
 */
const makeShield = (): object => ({
  ...PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onMoveShouldSetPanResponder: (_, { dx }) => Math.abs(dx) > 10,
    onPanResponderTerminationRequest: () => false,
  }).panHandlers,
  onClick: keep,
  onContextMenu: keep,
});
const keep = (event: { stopPropagation(): void }) => event.stopPropagation();

interface MediaBarProps {
  onClose: () => void;
  title?: string;
  /** The message whose file can be shared and saved. */
  message?: Message;
}

export function MediaBar({ onClose, title, message }: MediaBarProps) {
  const { t } = useI18n();
  return (
    <View style={styles.bar}>
      <Tap
        role="button"
        aria-label={t.back}
        onPress={onClose}
        style={({ pressed }) => [styles.close, pressed && styles.pressed]}
      >
        <Icon name="close" size={28} color={colors.white} />
      </Tap>
      <Text style={styles.title}>
        {message?.exposed && OPEN_LOCK}
        {title}
      </Text>
      {message && <MediaActions message={message} />}
    </View>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1 },
  ground: { ...StyleSheet.absoluteFill, backgroundColor: '#000000' },
  bar: { flexDirection: 'row', alignItems: 'center', height: 56, paddingHorizontal: 6 },
  close: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  pressed: { backgroundColor: 'rgba(255,255,255,0.16)' },
  title: { flex: 1, paddingHorizontal: 4, fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.white },
});
