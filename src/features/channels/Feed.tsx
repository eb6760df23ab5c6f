/** The posts of a channel in the order of a chat, with the newest at the bottom. */
import { FlashList } from '@shopify/flash-list';
import { useCallback, useMemo } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { Body, Title } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { dayLabel, isSameDay } from '@/i18n/times';
import type { Channel, ChannelPost } from './channelService';
import { PostCard } from './PostCard';
import type { useFeed } from './useFeed';

interface FeedProps {
  feed: ReturnType<typeof useFeed>;
  channel: Channel | null | undefined;
  openMenu: (post: ChannelPost) => void;
}

/**
 * Introduction above the oldest post. It is a row, because a list header would stay at the top of a short list. It
 * appears once all posts are loaded: older posts inserted below it would move what the user is reading.
 */
interface Intro {
  id: 'intro';
  channel: Channel;
  /** The channel has no posts yet. */
  isAlone: boolean;
}

export function Feed({ feed, channel, openMenu }: FeedProps) {
  const { t, lang } = useI18n();
  const { posts, isWhole, failed, refresh, loadOlder, react } = feed;
  const rows = useMemo(() => {
    const updates: (ChannelPost | Intro)[] = posts ? [...posts].reverse() : [];
    return channel && isWhole ? [{ id: 'intro' as const, channel, isAlone: !updates.length }, ...updates] : updates;
  }, [posts, isWhole, channel]);
  const renderItem = useCallback(
    ({ item, index }: { item: ChannelPost | Intro; index: number }) => {
      if ('channel' in item) return <Introduction {...item} />;
      const older = rows[index - 1];
      const isFirst = !older || 'channel' in older || !isSameDay(older.created_at, item.created_at);
      return (
        <View style={styles.post}>
          {isFirst && <Text style={styles.day}>{dayLabel(item.created_at, lang, t.today, t.yesterday)}</Text>}
          <PostCard post={item} react={react} openMenu={openMenu} />
        </View>
      );
    },
    [rows, react, openMenu, lang, t],
  );
  return (
    <FlashList
      data={rows}
      keyExtractor={idOf}
      getItemType={kindOf}
      renderItem={renderItem}
      onStartReached={loadOlder}
      onStartReachedThreshold={0.4}
      maintainVisibleContentPosition={{ startRenderingFromBottom: true, autoscrollToBottomThreshold: 0.2 }}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.content}
      ListEmptyComponent={
        <View style={styles.empty}>
          {failed ? <LoadError onRetry={refresh} /> : <ActivityIndicator color={colors.primary} />}
        </View>
      }
    />
  );
}

const idOf = ({ id }: ChannelPost | Intro) => id;
const kindOf = (item: ChannelPost | Intro) => ('channel' in item ? 'intro' : item.kind);

function Introduction({ channel: { id, name, description, photo_path }, isAlone }: Intro) {
  const { t } = useI18n();
  return (
    <View style={styles.introduction}>
      <Avatar id={id} name={name} path={photo_path} size={72} />
      <Title style={styles.name}>{name}</Title>
      {!!description && <Body style={styles.about}>{description}</Body>}
      <Text style={styles.note}>{t.channelOnlyOwner}</Text>
      {isAlone && <Body style={styles.none}>{t.noPostsYet}</Body>}
    </View>
  );
}

const styles = StyleSheet.create({
  content: { padding: 12 },
  post: { paddingTop: 10 },
  day: {
    alignSelf: 'center',
    marginBottom: 10,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: radius.sm,
    overflow: 'hidden',
    fontFamily: fonts.bodySemi,
    fontSize: fs(12.5),
    color: colors.inkSoft,
    backgroundColor: colors.lineSoft,
  },
  empty: { alignItems: 'center', paddingVertical: space(8) },
  introduction: {
    alignItems: 'center',
    gap: space(2),
    width: '100%',
    maxWidth: 520,
    alignSelf: 'center',
    padding: space(5),
  },
  name: { fontSize: fs(23), lineHeight: fs(29), textAlign: 'center' },
  about: { textAlign: 'center' },
  none: { marginTop: space(6) },
  note: { fontFamily: fonts.body, fontSize: fs(13.5), lineHeight: fs(19), color: colors.muted, textAlign: 'center' },
});
