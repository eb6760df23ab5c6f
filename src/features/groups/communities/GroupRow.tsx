import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Avatar } from '@/features/people';
import { avatarRowStyles } from '@/foundation/ui/AvatarRow';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Box, RowTap, Words } from '@/foundation/ui/kit';
import { menuHandlers } from '@/foundation/ui/menuHandlers';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { CommunityGroup } from './communityService';

interface GroupRowProps {
  group: CommunityGroup;
  isBusy: boolean;
  onOpen: () => void;
  onJoin: () => void;
  onHold?: () => void;
}

/** A group of a community. A tap opens it for members and joins it for everyone else. */
export function GroupRow({ group, isBusy, onOpen, onJoin, onHold = () => {} }: GroupRowProps) {
  const { t } = useI18n();
  const { conversation_id: id, title, photo_path, member_count, is_announce } = group;
  const mayJoin = !is_announce && !group.is_member;
  const press = () => {
    if (!isBusy) (mayJoin ? onJoin : onOpen)();
  };
  return (
    <RowTap
      role="button"
      onPress={press}
      {...menuHandlers(onHold)}
      style={rowStyle}
      pressedStyle={avatarRowStyles.pressed}
    >
      {is_announce ? (
        <Box style={styles.emblem}>
          <Icon name="megaphone" size={23} color={colors.primary} />
        </Box>
      ) : (
        <Avatar id={id} name={title ?? ''} path={photo_path} size={44} />
      )}
      <Box style={styles.texts}>
        <Words numberOfLines={1} style={avatarRowStyles.name}>
          {is_announce ? t.announcements : (title ?? '')}
        </Words>
        <Words style={avatarRowStyles.detail}>{t.membersCount(member_count)}</Words>
      </Box>
      {isBusy ? (
        <View>
          <ActivityIndicator color={colors.primary} />
        </View>
      ) : mayJoin ? (
        <Box style={styles.pill}>
          <Words style={styles.pillText}>{t.joinGroup}</Words>
        </Box>
      ) : (
        <Icon name="chevron" size={18} color={colors.muted} />
      )}
    </RowTap>
  );
}

/** Created once, because `RowTap` caches styles by identity. */
const rowStyle = [avatarRowStyles.row, { width: '100%' } as const];

const styles = StyleSheet.create({
  emblem: {
    width: 44,
    height: 44,
    borderRadius: radius.md,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  texts: { flex: 1, minWidth: 0, gap: 1, alignItems: 'flex-start' },
  pill: {
    paddingHorizontal: space(4),
    paddingVertical: space(2),
    borderRadius: radius.pill,
    backgroundColor: colors.tint,
  },
  pillText: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: colors.primary },
});
