import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Avatar, GroupAvatar } from '@/features/people';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Box, IconButton, RowTap, Words } from '@/foundation/ui/kit';
import { menuHandlers } from '@/foundation/ui/menuHandlers';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type CallLogEntry, detailText, directionOf, entryName, timeText } from './callLog';

const LINE = fs(22);
const SMALL_LINE = fs(19);
export const CALL_ROW = Math.max(50, LINE + SMALL_LINE + 3) + 20;

const ICONS = { outgoing: 'callOut', missed: 'missed', declined: 'missed', incoming: 'callIn' } as const;

interface CallRowProps {
  entry: CallLogEntry;
  myId: string;
  onOpen: (entry: CallLogEntry) => void;
  onCall: (entry: CallLogEntry, video: boolean) => void;
  onMenu: (entry: CallLogEntry) => void;
}

export const CallRow = memo(function CallRow({ entry, myId, onOpen, onCall, onMenu }: CallRowProps) {
  const { t, lang } = useI18n();
  const { video, is_group, photo_path, invited } = entry;
  const direction = directionOf(entry, myId);
  const isMissed = direction === 'missed';
  const name = entryName(entry);
  const [detail, time] = [detailText(entry, myId, t), timeText(entry, lang, t)];
  return (
    <Box style={styles.entry}>
      <RowTap
        role="button"
        aria-label={[name, detail, time].filter(Boolean).join(', ')}
        onPress={invited ? undefined : () => onOpen(entry)}
        {...menuHandlers(() => onMenu(entry))}
        style={styles.row}
        pressedStyle={styles.pressed}
      >
        {is_group ? (
          <GroupAvatar size={50} path={photo_path} />
        ) : (
          <Avatar size={50} id={entry.other_id || entry.id} name={entry.other_name || name} path={photo_path} />
        )}
        <Box style={styles.texts}>
          <Words numberOfLines={1} style={[styles.name, isMissed && styles.missed]}>
            {name}
          </Words>
          <Box style={styles.line}>
            <Icon name={ICONS[direction]} size={15} color={isMissed ? colors.primary : colors.muted} strokeWidth={2} />
            <Words numberOfLines={1} style={styles.detail}>
              {`${detail} · ${time}`}
            </Words>
          </Box>
        </Box>
      </RowTap>
      {!invited && (
        <Box style={styles.call}>
          <IconButton
            icon={video ? 'video' : 'phone'}
            label={video ? t.videoCall : t.voiceCall}
            color={colors.primary}
            onPress={() => onCall(entry, video)}
          />
        </Box>
      )}
    </Box>
  );
});

const styles = StyleSheet.create({
  entry: { flexDirection: 'row', alignItems: 'center', height: CALL_ROW },
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 13,
    height: CALL_ROW,
    paddingStart: 16,
    outlineOffset: -2,
    // Selecting text with the mouse would interfere with the long press.
    userSelect: 'none',
  },
  pressed: { backgroundColor: colors.lineSoft },
  texts: { flex: 1, minWidth: 0, gap: 3, alignItems: 'flex-start' },
  name: { maxWidth: '100%', fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: LINE, color: colors.ink },
  missed: { color: colors.primary },
  line: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: 6 },
  detail: { flexShrink: 1, fontFamily: fonts.body, fontSize: fs(14), lineHeight: SMALL_LINE, color: colors.muted },
  call: { paddingEnd: space(2) },
});
