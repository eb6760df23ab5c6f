import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar, GroupAvatar } from '@/features/people';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import type { Lang } from '@/i18n/languages';
import { dayAndClock, dayLabel } from '@/i18n/times';
import { formatPhone } from '@/session/phoneNumbers';
import { isForever, type StatusItem } from '../service';

interface HeaderProps {
  item: StatusItem;
  myId: string;
  /** The user posted this status to their own audience, not to a group. */
  isOwn: boolean;
  onClose: () => void;
  onKeep: () => void;
  onDelete: () => void;
}

const posterOf = ({ name, phone }: StatusItem) => name || formatPhone(phone);

/** When the status was posted and, for a moment, how long it stays. */
function timeLine({ created_at, pinned_until }: StatusItem, t: Dictionary, lang: Lang): string {
  const posted = dayAndClock(created_at, lang, t);
  if (!pinned_until) return posted;
  const stays = isForever(pinned_until) ? t.moment : t.momentUntil(dayLabel(pinned_until, lang, t.today, t.yesterday));
  return `${posted}  ·  📌 ${stays}`;
}

/** Shows who posted a status and when, with the actions available to the poster. */
export function Header({ item, myId, isOwn, onClose, onKeep, onDelete }: HeaderProps) {
  const { t, lang } = useI18n();
  const { group_id, group_title, group_photo, user_id, avatar_path, pinned_until } = item;
  const isMine = user_id === myId;
  const poster = posterOf(item);
  const time = timeLine(item, t, lang);
  const open = () => router.push(group_id ? `/group/${group_id}` : `/contact/${user_id}`);
  return (
    <View style={styles.row}>
      <IconButton icon="back" label={t.back} color={colors.white} onPress={onClose} />
      <Tap
        role="button"
        aria-label={group_id ? (group_title ?? '') : poster}
        disabled={isOwn}
        onPress={open}
        style={({ pressed }) => [styles.poster, pressed && styles.pressed]}
      >
        {group_id ? (
          <GroupAvatar path={group_photo} size={38} />
        ) : (
          <Avatar id={user_id} name={poster} path={avatar_path} size={38} />
        )}
        <View style={styles.lines}>
          <Text role="heading" numberOfLines={1} style={styles.name}>
            {group_id ? group_title : isOwn ? t.myStatus : poster}
          </Text>
          <Text numberOfLines={2} style={styles.time}>
            {group_id ? `${isMine ? t.you : poster} · ${time}` : time}
          </Text>
        </View>
      </Tap>
      {isOwn && (
        <IconButton
          icon="pushpin"
          label={pinned_until ? t.momentEdit : t.keepAsMoment}
          color={pinned_until ? colors.gold : colors.white}
          onPress={onKeep}
        />
      )}
      {isMine && <IconButton icon="trash" label={t.delete} color={colors.white} onPress={onDelete} />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 4, paddingVertical: 4 },
  poster: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2.5),
    padding: 4,
    borderRadius: 14,
  },
  pressed: { backgroundColor: 'rgba(255,255,255,0.16)' },
  lines: { flex: 1, minWidth: 0 },
  name: { fontFamily: fonts.bodyBold, fontSize: fs(15.5), lineHeight: fs(20), color: colors.white },
  time: { fontFamily: fonts.body, fontSize: fs(12.5), lineHeight: fs(17), color: 'rgba(255,255,255,0.85)' },
});
