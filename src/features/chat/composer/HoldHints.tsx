import { StyleSheet, Text, View } from 'react-native';
import type { Store } from '@/foundation/stores/store';
import { Icon } from '@/foundation/ui/icons/Icon';
import { DISC } from '@/foundation/ui/kit/Disc';
import { RecordingDot } from '@/foundation/ui/RecordingDot';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { durationLabel } from '@/media/labels';
import { layoutDirection } from '@/platform/layoutDirection';
import type { Held } from './recording';

/** Covers the text field while the user holds the record button, and follows the finger when it slides to cancel. */
export function HoldHints({ held }: { held: Store<Held> }) {
  const { t } = useI18n();
  const { ms, slid } = held.use();
  const along = Math.min(60, slid.back / 2) * (layoutDirection.isRightToLeft() ? 1 : -1);
  return (
    <View style={styles.hints}>
      <RecordingDot />
      <Text style={styles.time}>{durationLabel(ms)}</Text>
      <View style={[styles.cancel, { opacity: 1 - slid.back / 200, transform: [{ translateX: along }] }]}>
        <Icon name="back" size={16} color={colors.muted} strokeWidth={2.2} />
        <Text numberOfLines={1} style={styles.text}>
          {t.slideToCancel}
        </Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  hints: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    start: 0,
    // The record button is larger while it is held.
    end: DISC + 22,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingStart: 18,
  },
  time: {
    minWidth: fs(42),
    fontFamily: fonts.bodySemi,
    fontSize: fs(16),
    color: colors.ink,
    fontVariant: ['tabular-nums'],
  },
  cancel: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 4 },
  text: { flexShrink: 1, fontFamily: fonts.bodyMedium, fontSize: fs(15), color: colors.muted },
});
