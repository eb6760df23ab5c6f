import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { Disc } from '@/foundation/ui/kit/Disc';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { durationLabel } from '@/media/labels';
import type { RoundRecorder } from './roundRecorder';

/** Replaces the message input while a round video is recorded hands-free or waits to be sent. */
export function RoundBar({ r }: { r: RoundRecorder }) {
  const { t } = useI18n();
  const { phase, ms, once } = r.view.use();
  return (
    <View style={styles.bar}>
      <IconButton icon="trash" label={t.discardVideoMessage} color={colors.danger} onPress={r.cancel} />
      <View style={styles.info}>
        <Icon name="videoNote" size={20} color={colors.primary} />
        <Text style={styles.time}>{durationLabel(ms)}</Text>
      </View>
      {phase === 'locked' && (
        <Tap role="button" aria-label={t.stopAndReview} onPress={r.review} style={styles.target}>
          <View style={styles.stop} />
        </Tap>
      )}
      <Tap role="switch" aria-label={t.viewOnce} aria-checked={once} onPress={r.toggleOnce} style={styles.target}>
        <View style={[styles.once, once && styles.chosen]}>
          <Icon name="once" size={22} color={once ? colors.white : colors.inkSoft} />
        </View>
      </Tap>
      <Tap
        role="button"
        aria-label={t.sendVideoMessage}
        onPress={r.send}
        style={({ pressed }) => pressed && styles.pressed}
      >
        <Disc icon="send" />
      </Tap>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 3, padding: 6 },
  info: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 8 },
  time: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.ink, fontVariant: ['tabular-nums'] },
  target: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  stop: { width: 18, height: 18, borderRadius: 4, backgroundColor: colors.danger },
  once: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  chosen: { backgroundColor: colors.primary },
  pressed: { transform: [{ scale: 0.92 }] },
});
