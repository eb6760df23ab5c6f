import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppWindow } from './AppWindow';
import { Tap } from './kit';
import { motion } from './motion';
import { colors, radius, space } from './theme';
import { useDesktop } from './wideLayout';

interface PageWindowProps {
  onClose: () => void;
  /**
   * The window shows a list to choose from. Its height stays the same during a search, and a press outside closes it.
   */
  isList?: boolean;
  children: ReactNode;
}

/** A window with its own page: the whole screen on a phone, a panel in the middle of a wide window. */
export function PageWindow({ onClose, isList = false, children }: PageWindowProps) {
  const isWide = useDesktop();
  return (
    <AppWindow
      transparent={isWide}
      backdropColor={isWide ? undefined : colors.ground}
      statusBarTranslucent
      navigationBarTranslucent
      animationType={motion(isWide ? 'fade' : 'slide')}
      onRequestClose={onClose}
    >
      <View style={isWide ? styles.dimmed : styles.whole}>
        <View style={isWide ? [styles.panel, isList && styles.list] : styles.whole}>{children}</View>
        {/* Lies behind the panel, but comes last, so that keyboards and screen readers reach the panel first. */}
        {isWide && isList && <Tap aria-hidden tabIndex={-1} onPress={onClose} style={styles.outside} />}
      </View>
    </AppWindow>
  );
}

const styles = StyleSheet.create({
  whole: { flex: 1 },
  dimmed: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space(8),
    backgroundColor: colors.overlay,
  },
  panel: {
    zIndex: 1,
    width: 480,
    maxHeight: '100%',
    paddingVertical: space(2),
    overflow: 'hidden',
    borderRadius: radius.xl,
    backgroundColor: colors.ground,
  },
  list: { height: 640 },
  outside: { ...StyleSheet.absoluteFill, zIndex: 0 },
});
