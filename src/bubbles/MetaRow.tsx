import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Box, Words } from '@/foundation/ui/kit';
import { colors, fonts, fs, isDark } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { clock } from '@/i18n/times';
import { useUploadProgress } from '@/messaging/outbox/uploadProgress';
import type { Message } from '@/messaging/types';
import { inkOf } from './ink';
import { showsUpload } from './media/uploads';

/** Position of the row: at the end of a text's last line, below the content, on a photo, or on the wallpaper. */
export type MetaPlace = 'beside' | 'below' | 'belowPhoto' | 'onPhoto' | 'onWallpaper';

interface MetaRowProps {
  message: Message;
  mine: boolean;
  read?: boolean;
  delivered?: boolean;
  starred?: boolean;
  reminder?: boolean;
  place: MetaPlace;
}

/** The small icons, the time and the ticks of a message. */
export const MetaRow = memo(function MetaRow(props: MetaRowProps) {
  const { message, mine, starred, reminder, place } = props;
  const { meta, pending, paused } = message;
  const { t } = useI18n();
  const tellsUpload = pending && !paused && !showsUpload(message);
  const uploaded = useUploadProgress(tellsUpload ? message.id : null) ?? message.progress;
  const onColour = place === 'onPhoto' || (mine && place !== 'onWallpaper');
  const ink = inkOf(onColour);
  // A tall photo is too narrow for the longer text, and has a button to try again.
  const overPhoto = place === 'onPhoto' || place === 'belowPhoto';
  const gone = message.kind === 'deleted';
  const text = onColour ? styles.onColour : styles.text;
  const mark = (name: IconName, label?: string) => (
    <Box aria-label={label} role={label ? 'img' : undefined}>
      <Icon name={name} size={fs(12)} color={ink.soft} strokeWidth={2} />
    </Box>
  );
  return (
    <Box style={places[place]}>
      {!!meta?.urgent && (
        // The emoji is red whatever its style says, so it needs a light background on a coloured bubble.
        <Box aria-label={t.urgent} role="img" style={[styles.urgent, onColour && { backgroundColor: ink.accent }]}>
          <Words style={styles.sign}>❗</Words>
        </Box>
      )}
      {mine && !!meta?.silent && mark('bellOff', t.sentSilently)}
      {reminder && mark('bell')}
      {starred && mark('star')}
      {!!message.kept_by && !message.deleted_at && !gone && mark('bookmark', t.keptInChat)}
      {pending && message.waitWifi && <Words style={text}>{t.waitingForWifi}</Words>}
      {pending && paused && <Words style={text}>{t.uploadPaused}</Words>}
      {tellsUpload && uploaded !== undefined && <Words style={text}>{Math.round(uploaded * 100)}%</Words>}
      {!!message.edited_at && message.kind === 'text' && <Words style={text}>{t.edited}</Words>}
      {mine && message.failed ? (
        <Words numberOfLines={1} style={onColour ? styles.failedOnColour : styles.failed}>
          {overPhoto ? t.statusNotSent : t.statusFailed}
        </Words>
      ) : (
        <Words style={text}>{clock(message.created_at)}</Words>
      )}
      {mine && !gone && tickIcon(props)}
    </Box>
  );
});

/**
 * Invisible placeholder text, as wide as the row will be. It reserves room for the row after the last words of a
 * message.
 */
export function metaRoom({ message, mine, starred, reminder }: Omit<MetaRowProps, 'place'>, t: Dictionary): string {
  const { meta, kept_by: kept, edited_at: edited, kind } = message;
  const marks = [meta?.urgent, meta?.silent && mine, reminder, starred, kept].filter(Boolean).length;
  const words = edited && kind === 'text' ? `${t.edited} ${clock(message.created_at)}` : clock(message.created_at);
  const ticks = mine && kind !== 'deleted' ? '000' : '';
  // Only the first space allows a line break.
  return ` ${`  ${'00 '.repeat(marks)}${words}${ticks}`.replaceAll(/\s/g, '\u00a0')}`;
}

function tickIcon({ message, read, delivered, place }: MetaRowProps) {
  const { failed, pending } = message;
  const onWallpaper = place === 'onWallpaper';
  const settled = read || delivered ? 'checks' : 'check';
  let color = onWallpaper ? colors.muted : SENT;
  if (failed) color = onWallpaper ? colors.danger : inkOf(true).accent;
  else if (read) color = onWallpaper ? READ_OUTSIDE : READ;
  return <Icon name={failed ? 'alert' : pending ? 'clock' : settled} size={fs(15)} strokeWidth={2.2} color={color} />;
}

const SENT = 'rgba(255,255,255,0.85)';
// Gold needs contrast: in the dark theme own bubbles are brighter, while the wallpaper is darker.
const READ = isDark ? '#FFD65C' : colors.gold;
const READ_OUTSIDE = isDark ? colors.gold : '#B98209';

const HEIGHT = fs(14);
const line = { flexDirection: 'row', alignItems: 'center', gap: 4, height: HEIGHT } as const;
const pill = { ...line, height: HEIGHT + 4, paddingHorizontal: 7, paddingVertical: 2, borderRadius: 10 } as const;

const places = StyleSheet.create({
  beside: { ...line, position: 'absolute', end: 12, bottom: 7 },
  below: { ...line, alignSelf: 'flex-end', marginTop: 1 },
  belowPhoto: { ...line, alignSelf: 'flex-end', marginTop: 2, marginBottom: 4, marginEnd: 9 },
  onPhoto: { ...pill, position: 'absolute', end: 10, bottom: 8, backgroundColor: 'rgba(34,24,18,0.55)' },
  onWallpaper: { ...pill, alignSelf: 'flex-end', marginTop: 3, backgroundColor: colors.surface },
});

const text = { fontFamily: fonts.bodyMedium, fontSize: fs(11), lineHeight: HEIGHT };

const styles = StyleSheet.create({
  text: { ...text, color: inkOf(false).soft },
  onColour: { ...text, color: inkOf(true).soft },
  failed: { ...text, flexShrink: 1, color: colors.danger },
  failedOnColour: { ...text, flexShrink: 1, color: inkOf(true).accent },
  urgent: { width: HEIGHT, height: HEIGHT, borderRadius: fs(7), alignItems: 'center', justifyContent: 'center' },
  sign: { fontSize: fs(9), lineHeight: fs(12) },
});
