import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/icons/Icon';
import { colors, fonts, fs, isDark } from '@/foundation/theme';
import { clock } from '@/foundation/times';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';
import { useUploadProgress } from '@/messaging/uploadProgress';
import { inkOf } from './ink';
import { showsUpload } from './media/uploads';

/** What lies under the row: the bubble, a photo, or the wallpaper. */
export type MetaGround = 'bubble' | 'photo' | 'none';

export interface MetaRowProps {
  message: Message;
  mine: boolean;
  read?: boolean;
  delivered?: boolean;
  starred?: boolean;
  reminder?: boolean;
  ground: MetaGround;
}

/** Marks, time and ticks of a message. */
export const MetaRow = memo(function MetaRow(props: MetaRowProps) {
  const { message, mine, starred, reminder, ground } = props;
  const { meta, pending, paused } = message;
  const { t } = useI18n();
  const tellsUpload = pending && !paused && !showsUpload(message);
  const uploaded = useUploadProgress(tellsUpload ? message.id : null) ?? message.progress;
  const onColour = ground === 'photo' || (mine && ground === 'bubble');
  const ink = inkOf(onColour);
  const gone = message.kind === 'deleted';
  const text = [styles.text, { color: ink.soft }];
  const mark = (name: IconName, label?: string) => (
    <View aria-label={label} role={label ? 'img' : undefined}>
      <Icon name={name} size={fs(12)} color={ink.soft} strokeWidth={2} />
    </View>
  );
  return (
    <View style={styles.row}>
      {!!meta?.urgent && (
        // The sign is red whatever its style says, so on a colour it needs a light ground.
        <View aria-label={t.urgent} role="img" style={[styles.urgent, onColour && { backgroundColor: ink.accent }]}>
          <Text style={styles.sign}>❗</Text>
        </View>
      )}
      {mine && !!meta?.silent && mark('bellOff', t.sentSilently)}
      {reminder && mark('bell')}
      {starred && mark('star')}
      {!!message.kept_by && !message.deleted_at && !gone && mark('bookmark', t.keptInChat)}
      {pending && message.waitWifi && <Text style={text}>{t.waitingForWifi}</Text>}
      {pending && paused && <Text style={text}>{t.uploadPaused}</Text>}
      {tellsUpload && uploaded !== undefined && <Text style={text}>{Math.round(uploaded * 100)}%</Text>}
      {!!message.edited_at && message.kind === 'text' && <Text style={text}>{t.edited}</Text>}
      <Text style={text}>{clock(message.created_at)}</Text>
      {mine && !gone && <Ticks {...props} />}
    </View>
  );
});

/** A text as wide as the row will be, in its own type: unseen, it keeps room for the row beside the last words of a text. */
export function metaRoom({ message, mine, starred, reminder }: Omit<MetaRowProps, 'ground'>, t: Dictionary): string {
  const { meta, kept_by: kept, edited_at: edited, kind } = message;
  const marks = [meta?.urgent, meta?.silent && mine, reminder, starred, kept].filter(Boolean).length;
  const words = edited && kind === 'text' ? `${t.edited} ${clock(message.created_at)}` : clock(message.created_at);
  const ticks = mine && kind !== 'deleted' ? '000' : '';
  // Only the first blank is a place where the line may break.
  return ` ${`  ${'00 '.repeat(marks)}${words}${ticks}`.replaceAll(/\s/g, '\u00a0')}`;
}

function Ticks({ message, read, delivered, ground }: MetaRowProps) {
  const { failed, pending } = message;
  const onWallpaper = ground === 'none';
  const settled = read || delivered ? 'checks' : 'check';
  let color = onWallpaper ? colors.muted : SENT;
  if (failed) color = onWallpaper ? colors.danger : inkOf(true).accent;
  else if (read) color = onWallpaper ? READ_OUTSIDE : READ;
  return <Icon name={failed ? 'alert' : pending ? 'clock' : settled} size={fs(15)} strokeWidth={2.2} color={color} />;
}

const SENT = 'rgba(255,255,255,0.85)';
// Gold, as far from what lies under it as the theme needs: own bubbles are brighter in the dark, the wallpaper is darker.
const READ = isDark ? '#FFD65C' : colors.gold;
const READ_OUTSIDE = isDark ? colors.gold : '#B98209';

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 4, height: fs(14) },
  text: { fontFamily: fonts.bodyMedium, fontSize: fs(11), lineHeight: fs(14) },
  urgent: { width: fs(14), height: fs(14), borderRadius: fs(7), alignItems: 'center', justifyContent: 'center' },
  sign: { fontSize: fs(9), lineHeight: fs(12) },
});
