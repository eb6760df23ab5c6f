/** One post of a channel. */
import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { RichText } from '@/bubbles/RichTextView';
import { Icon } from '@/foundation/ui/icons/Icon';
import { RowTap, Tap } from '@/foundation/ui/kit';
import { menuHandlers } from '@/foundation/ui/menuHandlers';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { clock } from '@/i18n/times';
import type { ChannelPost } from './channelService';
import { PostPhoto } from './PostPhoto';

interface PostCardProps {
  post: ChannelPost;
  react: (id: string, emoji: string) => void;
  openMenu: (post: ChannelPost) => void;
}

export const PostCard = memo(function PostCard({ post, react, openMenu }: PostCardProps) {
  const { t } = useI18n();
  const { id, body, reactions, my_reaction: mine } = post;
  const open = () => openMenu(post);
  const counts = Object.entries(reactions).sort(([, a], [, b]) => b - a);
  return (
    <RowTap role="group" aria-label={body || t.photo} {...menuHandlers(open)} style={styles.card}>
      {post.kind === 'image' && !!post.media_path && <PostPhoto post={post} onLongPress={open} />}
      {!!body && <RichText text={body} style={styles.text} onLongPress={open} />}
      <View style={styles.foot}>
        <View style={styles.chips}>
          {counts.map(([emoji, count]) => (
            <Tap
              key={emoji}
              role="button"
              aria-label={`${emoji} ${count}`}
              aria-pressed={emoji === mine}
              onPress={() => react(id, emoji)}
              style={styles.target}
            >
              {({ pressed }) => (
                <View style={[styles.chip, emoji === mine && styles.mine, pressed && styles.pressed]}>
                  <Text style={styles.count}>
                    {emoji} {count}
                  </Text>
                </View>
              )}
            </Tap>
          ))}
          {counts.length === 0 && (
            <Tap role="button" aria-label={t.reactions} onPress={open} style={styles.target}>
              {({ pressed }) => (
                <View style={[styles.chip, pressed && styles.pressed]}>
                  <Icon name="smile" size={17} color={colors.muted} />
                </View>
              )}
            </Tap>
          )}
        </View>
        <Text style={styles.time}>{clock(post.created_at)}</Text>
      </View>
    </RowTap>
  );
});

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 520,
    alignSelf: 'center',
    gap: space(2),
    padding: 10,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    cursor: 'auto',
  },
  text: { paddingHorizontal: 4, fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(23), color: colors.ink },
  foot: { flexDirection: 'row', alignItems: 'flex-end', gap: space(2) },
  // The touch targets are taller than the visible chips. The negative margin compensates for that.
  chips: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', columnGap: 6, marginVertical: -7 },
  target: { minHeight: 44, justifyContent: 'center', borderRadius: radius.pill },
  chip: {
    minWidth: 40,
    minHeight: 30,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 10,
    borderRadius: 15,
    borderWidth: 1,
    borderColor: colors.line,
  },
  mine: { borderColor: colors.primary, backgroundColor: colors.tint },
  pressed: { opacity: 0.6 },
  count: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.ink },
  time: { paddingHorizontal: 4, fontFamily: fonts.body, fontSize: fs(12.5), lineHeight: fs(20), color: colors.muted },
});
