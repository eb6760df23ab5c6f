/** A channel with its posts, and the composer for its owner and admins. */
import { router } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { attempt, confirm } from '@/foundation/alerts';
import { rememberLink } from '@/foundation/links/deferredLink';
import { goBack } from '@/foundation/links/goBack';
import { channelLink } from '@/foundation/links/links';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Button, IconButton, Screen, Tap } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { shareText } from '@/foundation/ui/share';
import { Sheet, type SheetOption } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useSession } from '@/session/SessionProvider';
import {
  type ChannelPost,
  canPostChannel,
  channelVerified,
  follow,
  getChannel,
  myFollow,
  removeChannelAdmin,
  setFollowNotify,
} from './channelService';
import { Feed } from './Feed';
import { FollowButton } from './FollowButton';
import { PostComposer } from './PostComposer';
import { PostSheet } from './PostSheet';
import { ReportSheet } from './ReportSheet';
import { useFeed } from './useFeed';

export function ChannelScreen({ id }: { id: string }) {
  const { ready, user } = useSession();
  const isLost = ready && !user;
  useEffect(() => {
    if (!isLost) return;
    // The user opened a link before signing in.
    rememberLink(`/channel/${id}`);
    router.replace('/welcome');
  }, [isLost, id]);
  return user ? <OpenChannel id={id} myId={user.id} /> : null;
}

function OpenChannel({ id, myId }: { id: string; myId: string }) {
  const { t } = useI18n();
  const row = useLoaded(useCallback(() => getChannel(id), [id]));
  const mine = useLoaded(useCallback(() => myFollow(id), [id]));
  const posting = useLoaded(useCallback(() => canPostChannel(id), [id]));
  const { value: isVerified } = useLoaded(useCallback(() => channelVerified(id), [id]));
  const feed = useFeed(id);
  const { run } = useOneAtATime();
  const [menuOpen, setMenuOpen] = useState(false);
  const [post, setPost] = useState<ChannelPost | null>(null);
  const [reported, setReported] = useState<{ post: string | null } | null>(null);

  const channel = row.value;
  const isOwner = channel?.owner === myId;
  const mayPost = isOwner || posting.value === true;
  const isFollowing = !!mine.value;
  const knowsFollow = mine.value !== undefined || mine.failed;
  const notifies = !!mine.value?.notify;
  /** False until the permissions have loaded, so that admins don't see the readers' view for a moment. */
  const isReader = !mayPost && (posting.value !== undefined || posting.failed);

  if (channel === null || (!channel && row.failed)) {
    return (
      <Screen>
        {channel === null ? (
          <View style={styles.middle}>
            <EmptyState icon="megaphone" text={t.channelNotFound} />
          </View>
        ) : (
          <WaitingScreen failed retry={row.load} />
        )}
        <Button variant="ghost" label={t.back} onPress={goBack} />
      </Screen>
    );
  }

  const count = (step: number) => row.change((old) => old && { ...old, followers: Math.max(0, old.followers + step) });
  const toggleFollow = () =>
    run(async () => {
      const before = mine.value ?? null;
      const step = before ? -1 : 1;
      mine.change(() => (before ? null : { notify: false }));
      count(step);
      if (await attempt(t, () => follow(id, !before))) {
        // The backend decides whether a new follower gets notifications.
        if (!before) await mine.load();
        return;
      }
      mine.change(() => before);
      count(-step);
      // Perhaps only the response was lost.
      mine.load();
      row.load();
    });
  const toggleNotify = async () => {
    mine.change((old) => old && { notify: !notifies });
    const isDone = await attempt(t, () => setFollowNotify(id, !notifies));
    if (isDone) return;
    mine.change((old) => old && { notify: notifies });
    mine.load();
  };
  const askToStepDown = () =>
    confirm(t, {
      title: t.stopChannelAdmin,
      message: t.stopChannelAdminAsk,
      action: t.stopChannelAdmin,
      onConfirm: () => attempt(t, () => removeChannelAdmin(id, myId).then(() => posting.change(() => false))),
    });

  const edit = () => router.push(`/channel/edit?id=${id}`);
  const menu = (): SheetOption[] => {
    const options: (SheetOption | false)[] = [
      {
        icon: 'share',
        label: t.shareChannel,
        onPress: () => shareText(t.channelShareText(channel?.name ?? '', channelLink(id)), t),
      },
      isFollowing &&
        !isOwner && {
          icon: notifies ? 'bellOff' : 'bell',
          label: notifies ? t.channelNotifyOff : t.channelNotifyOn,
          onPress: toggleNotify,
        },
      isOwner && { icon: 'edit', label: t.editChannel, onPress: edit },
      isOwner && {
        icon: 'shield',
        label: t.channelAdmins,
        onPress: () => router.push(`/channel/admins?id=${id}`),
      },
      mayPost && !isOwner && { icon: 'logout', danger: true, label: t.stopChannelAdmin, onPress: askToStepDown },
      !isOwner && { icon: 'flag', danger: true, label: t.reportChannel, onPress: () => setReported({ post: null }) },
    ];
    return options.filter((option) => !!option);
  };

  return (
    <Screen>
      <View style={styles.bar}>
        <IconButton icon="back" label={t.back} onPress={goBack} color={colors.ink} />
        {channel && (
          <>
            <Tap
              role="button"
              aria-label={channel.name}
              onPress={() => (isOwner ? edit() : setMenuOpen(true))}
              style={({ pressed }) => [styles.who, pressed && styles.pressed]}
            >
              <Avatar id={id} name={channel.name} path={channel.photo_path} size={40} />
              <View style={styles.texts}>
                <View style={styles.line}>
                  <Text role="heading" numberOfLines={1} style={styles.name}>
                    {channel.name}
                  </Text>
                  {isVerified && <Icon name="checkCircle" size={18} color={colors.forest} />}
                </View>
                <Text numberOfLines={1} style={styles.followers}>
                  {t.followersCount(channel.followers)}
                </Text>
              </View>
            </Tap>
            {!isOwner && knowsFollow && <FollowButton isFollowing={isFollowing} onPress={toggleFollow} />}
            <IconButton icon="more" label={t.moreOptions} onPress={() => setMenuOpen(true)} />
          </>
        )}
      </View>
      <Feed feed={feed} channel={channel} openMenu={setPost} />
      {mayPost ? (
        <View style={styles.foot}>
          <View style={styles.column}>
            <PostComposer channel={id} onSent={feed.refresh} />
          </View>
        </View>
      ) : (
        !!channel &&
        isReader &&
        knowsFollow &&
        !isFollowing && (
          <View style={[styles.column, styles.wide]}>
            <Button label={t.follow} onPress={toggleFollow} />
          </View>
        )
      )}
      <Sheet visible={menuOpen} onClose={() => setMenuOpen(false)} title={channel?.name} options={menu()} />
      <PostSheet
        post={post}
        channelId={id}
        channel={channel}
        isOwner={isOwner}
        mayPost={mayPost}
        onClose={() => setPost(null)}
        react={feed.react}
        report={(about) => setReported({ post: about })}
        onDeleted={feed.remove}
      />
      <ReportSheet channel={id} about={reported} onClose={() => setReported(null)} />
    </Screen>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, justifyContent: 'center' },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 60,
    paddingHorizontal: space(2),
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  who: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    paddingHorizontal: 4,
    borderRadius: radius.md,
  },
  pressed: { backgroundColor: colors.lineSoft },
  texts: { flex: 1, minWidth: 0, alignItems: 'flex-start' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 5, maxWidth: '100%' },
  name: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: fs(17), lineHeight: fs(22), color: colors.ink },
  followers: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(17), color: colors.muted },
  foot: { borderTopWidth: StyleSheet.hairlineWidth, borderColor: colors.line, backgroundColor: colors.surface },
  column: { width: '100%', maxWidth: 560, alignSelf: 'center' },
  wide: { paddingHorizontal: space(4), paddingVertical: space(2) },
});
