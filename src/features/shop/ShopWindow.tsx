import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AppWindow } from '@/foundation/ui/AppWindow';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { motion } from '@/foundation/ui/motion';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useI18n } from '@/i18n/engine';

interface ShopWindowProps {
  title?: string;
  onClose: () => void;
  /** Next to the content in a wide window, otherwise above it. */
  aside?: ReactNode;
  /** Fixed below the scrolling content. */
  foot: ReactNode;
  children: ReactNode;
}

/** Full-screen modal on phones, and a centred panel in a wide window. */
export function ShopWindow({ title, onClose, aside, foot, children }: ShopWindowProps) {
  const { t } = useI18n();
  const { top, bottom } = useSafeAreaInsets();
  const isWide = useDesktop();
  const close = <IconButton icon="close" label={t.cancel} onPress={onClose} color={colors.ink} />;
  const sideBySide = isWide && !!aside;
  return (
    <AppWindow
      transparent={isWide}
      statusBarTranslucent
      navigationBarTranslucent
      animationType={motion(isWide ? 'fade' : 'slide')}
      onRequestClose={onClose}
    >
      <KeyboardRoom style={[styles.window, isWide && styles.dimmed]}>
        <View
          style={[
            styles.panel,
            { paddingTop: top, paddingBottom: bottom },
            isWide && styles.inMiddle,
            sideBySide && styles.broad,
          ]}
        >
          <View style={styles.main}>
            <View style={styles.bar}>
              {close}
              <Text role={title ? 'heading' : undefined} numberOfLines={1} style={styles.title}>
                {title}
              </Text>
            </View>
            <ScrollView
              style={styles.scroll}
              contentContainerStyle={styles.content}
              keyboardShouldPersistTaps="handled"
            >
              {!sideBySide && aside}
              <View style={styles.texts}>{children}</View>
            </ScrollView>
            <View style={styles.foot}>{foot}</View>
          </View>
          {sideBySide && <View style={styles.aside}>{aside}</View>}
        </View>
        {/* Last in the tree, so that keyboard focus and screen readers reach the
            panel first. `zIndex` keeps it behind the panel. */}
        {isWide && <Tap aria-hidden tabIndex={-1} onPress={onClose} style={styles.outside} />}
      </KeyboardRoom>
    </AppWindow>
  );
}

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: colors.ground },
  dimmed: { alignItems: 'center', justifyContent: 'center', padding: space(8), backgroundColor: colors.overlay },
  outside: { ...StyleSheet.absoluteFill, zIndex: 0 },
  panel: { flex: 1, width: '100%' },
  inMiddle: {
    zIndex: 1,
    // Shows `aside` first although it is second in the tree, where the close
    // button must come first for keyboards and screen readers.
    flexDirection: 'row-reverse',
    maxWidth: 520,
    maxHeight: 700,
    borderRadius: radius.xl,
    overflow: 'hidden',
    backgroundColor: colors.ground,
  },
  broad: { maxWidth: 1080, maxHeight: 640 },
  aside: { flex: 1.3 },
  main: { flex: 1, minWidth: 0 },
  bar: { flexDirection: 'row', alignItems: 'center', minHeight: 56, gap: space(1), paddingHorizontal: space(2) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(19), color: colors.ink },
  scroll: { flex: 1 },
  content: { flexGrow: 1, paddingBottom: space(6) },
  texts: { width: '100%', maxWidth: 640, alignSelf: 'center', paddingHorizontal: space(5) },
  foot: {
    width: '100%',
    maxWidth: 640,
    alignSelf: 'center',
    paddingHorizontal: space(4),
    paddingVertical: space(3),
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
  },
});
