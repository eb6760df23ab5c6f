import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppWindow } from './AppWindow';
import { Tap } from './kit';
import { motion } from './motion';
import { colors, radius, space } from './theme';
import { useDesktop } from './wideLayout';

interface PageWindowProps {
  onClose: () => void;
  /** Something is chosen from a list: it keeps its height while it is searched, and a press outside loses nothing. */
  isList?: boolean;
  children: ReactNode;
}

/** A window with a page of its own: the whole screen of a phone, a panel in the middle of a wide window. */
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
        {/* Comes last, so that keyboards and screen readers meet the panel first, and lies below it. */}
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
