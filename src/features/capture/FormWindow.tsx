import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { hasOwnKeyboard } from '@/foundation/ui/enterKey';
import { useFormScroll } from '@/foundation/ui/formScroll';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { Button, IconButton } from '@/foundation/ui/kit';
import { PageWindow } from '@/foundation/ui/PageWindow';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

interface FormWindowProps {
  title: string;
  /** Whether the user has entered anything yet. */
  isEmpty: boolean;
  canSend: boolean;
  onSend: () => void;
  onClose: () => void;
  children: ReactNode;
}

/** A window over the chat, with a form that creates a message. */
export function FormWindow({ title, isEmpty, canSend, onSend, onClose, children }: FormWindowProps) {
  const { t } = useI18n();
  const insets = useSafeAreaInsets();
  const formScroll = useFormScroll();
  // Pressing Escape by accident must not discard what the user has entered.
  const stepBack = () => {
    if (!hasOwnKeyboard() || isEmpty) onClose();
  };
  return (
    <PageWindow onClose={stepBack}>
      <View style={[styles.window, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <KeyboardRoom style={styles.fill}>
          <View style={[styles.column, styles.top]}>
            <IconButton icon="close" label={t.cancel} color={colors.ink} onPress={onClose} />
            <Text role="heading" numberOfLines={1} style={styles.title}>
              {title}
            </Text>
          </View>
          <ScrollView
            style={[styles.fill, formScroll]}
            contentContainerStyle={[styles.column, styles.form]}
            keyboardShouldPersistTaps="handled"
          >
            {children}
          </ScrollView>
          <View style={[styles.column, styles.foot]}>
            <Button icon="send" label={t.send} disabled={!canSend} onPress={onSend} />
          </View>
        </KeyboardRoom>
      </View>
    </PageWindow>
  );
}

export const formStyles = StyleSheet.create({
  label: { marginBottom: 6, fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft },
});

const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: colors.ground },
  fill: { flex: 1 },
  column: { width: '100%', maxWidth: 560, alignSelf: 'center' },
  top: { flexDirection: 'row', alignItems: 'center', minHeight: 56, gap: space(1), paddingHorizontal: space(2) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(19), color: colors.ink },
  form: { gap: space(5), paddingHorizontal: space(5), paddingVertical: space(2) },
  foot: { paddingHorizontal: space(5), paddingVertical: space(3) },
});
