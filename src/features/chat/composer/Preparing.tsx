import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { ComposerCore } from './composerCore';

/** Delays the notice: most files are ready before it would show. */
const NOTICE_AFTER_MS = 400;

/** Shown while a message waits for data that it needs: the phone's position, or a call link. */
export function Preparing({ composer }: { composer: ComposerCore }) {
  const { t } = useI18n();
  const isPreparing = composer.panels.use(({ preparing }) => preparing);
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    if (!isPreparing) return setLate(false);
    const timer = setTimeout(setLate, NOTICE_AFTER_MS, true);
    return () => clearTimeout(timer);
  }, [isPreparing]);
  return (
    <View aria-live="polite">
      {isLate && (
        <View style={styles.notice}>
          <ActivityIndicator size="small" color={colors.primary} />
          <Text style={styles.text}>{t.pleaseWait}</Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    paddingVertical: space(2),
    backgroundColor: colors.surface,
  },
  text: { fontFamily: fonts.bodyMedium, fontSize: fs(14), color: colors.muted },
});
