import { StyleSheet, Text, View } from 'react-native';
import { attempt, confirm } from '@/foundation/alerts';
import { channelLink } from '@/foundation/links/links';
import { Tap } from '@/foundation/ui/kit';
import { shareText } from '@/foundation/ui/share';
import { Sheet, type SheetOption } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useLast } from '@/foundation/ui/useLast';
import { useI18n } from '@/i18n/engine';
import { CHANNEL_REACTIONS, type Channel, type ChannelPost, deletePost } from './channelService';

interface PostSheetProps {
  post: ChannelPost | null;
  channelId: string;
  channel: Channel | null | undefined;
  isOwner: boolean;
  mayPost: boolean;
  onClose: () => void;
  react: (id: string, emoji: string) => void;
  report: (id: string) => void;
  onDeleted: (id: string) => void;
}

/** Menu of a post: reactions at the top, other actions below. */
export function PostSheet(props: PostSheetProps) {
  const { t } = useI18n();
  const { channelId, channel, isOwner, mayPost, onClose, react, report, onDeleted } = props;
  const post = useLast(props.post);
  if (!post) return null;
  const { id, body, my_reaction: mine } = post;

  const askToDelete = () =>
    confirm(t, {
      message: t.deletePost,
      action: t.delete,
      onConfirm: () => attempt(t, () => deletePost(id).then(() => onDeleted(id))),
    });
  const options: (SheetOption | false)[] = [
    !!body && {
      icon: 'share',
      label: t.sharePost,
      onPress: () => shareText(`${body}\n\n${channel?.name ?? ''} · ${channelLink(channelId)}`, t),
    },
    !mayPost && { icon: 'flag', danger: true, label: t.reportPost, onPress: () => report(id) },
    isOwner && { icon: 'trash', danger: true, label: t.delete, onPress: askToDelete },
  ];
  return (
    <Sheet
      visible={!!props.post}
      onClose={onClose}
      header={
        <View style={styles.reactions}>
          {CHANNEL_REACTIONS.map((emoji) => (
            <Tap
              key={emoji}
              role="button"
              aria-label={emoji}
              aria-pressed={emoji === mine}
              onPress={() => {
                react(id, emoji);
                onClose();
              }}
              style={({ pressed }) => [styles.reaction, emoji === mine && styles.mine, pressed && styles.pressed]}
            >
              <Text style={styles.emoji}>{emoji}</Text>
            </Tap>
          ))}
        </View>
      }
      options={options.filter((option) => !!option)}
    />
  );
}

const styles = StyleSheet.create({
  reactions: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: space(4),
    paddingTop: space(1),
    paddingBottom: space(3),
  },
  reaction: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  mine: { backgroundColor: colors.tint },
  pressed: { backgroundColor: colors.lineSoft },
  emoji: { fontFamily: fonts.body, fontSize: fs(28), lineHeight: fs(36), color: colors.ink },
});
