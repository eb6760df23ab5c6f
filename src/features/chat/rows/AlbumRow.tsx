import { useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/icons/Icon';
import { Tap } from '@/foundation/kit';
import { menuKey } from '@/foundation/sheets';
import { colors, fonts, fs, isDark, radius } from '@/foundation/theme';
import { clock } from '@/foundation/times';
import { useI18n } from '@/i18n/engine';
import { BubbleColorContext } from '@/messages/bubbleColours';
import { dropClick } from '@/messages/dropClick';
import { inkOf, nameColour } from '@/messages/ink';
import { metaRoom } from '@/messages/MetaRow';
import { AlbumBubble, GRID } from '@/messages/media/AlbumBubble';
import { Quote } from '@/messages/Quote';
import { RichText } from '@/messages/RichTextView';
import { ForwardedTag } from '@/messages/Tag';
import type { Message } from '@/messaging/types';

interface AlbumRowProps {
  /** Oldest first. */
  items: readonly Message[];
  mine: boolean;
  read?: boolean;
  delivered?: boolean;
  name?: string;
  /** What the first of them answers. */
  quoted?: Message | null;
  quotedName?: string;
  selecting?: boolean;
  checked?: boolean;
  onToggle: (items: readonly Message[]) => void;
  onLongPress: (items: readonly Message[]) => void;
  onQuotePress?: (id: string) => void;
}

export function AlbumRow(props: AlbumRowProps) {
  const { items, mine, name, selecting, checked, onToggle, onLongPress, onQuotePress } = props;
  const { t } = useI18n();
  const own = useContext(BubbleColorContext);
  const newest = items.at(-1)!;
  const replyTo = items[0]!.reply_to;
  const caption = captionOf(items);
  const ink = inkOf(mine);
  const hold = () => {
    dropClick();
    onLongPress(items);
  };
  return (
    <View style={[styles.row, checked && styles.checked]}>
      <View
        {...menuKey(() => onLongPress(items))}
        style={[styles.frame, mine ? [styles.mine, { backgroundColor: own }] : styles.theirs]}
      >
        {!!name && <Text style={[styles.name, { color: nameColour(newest.sender_id) }]}>{name}</Text>}
        {!!newest.forwarded && (
          <View style={styles.tag}>
            <ForwardedTag message={newest} color={ink.soft} />
          </View>
        )}
        {!!replyTo && (
          <Tap
            accessibilityHint={t.jumpToMessage}
            delayLongPress={300}
            onLongPress={hold}
            onPress={() => onQuotePress?.(replyTo)}
            style={styles.quote}
          >
            <Quote message={props.quoted ?? null} name={props.quotedName ?? ''} mine={mine} />
          </Tap>
        )}
        <AlbumBubble items={items} mine={mine} onLongPress={hold} />
        {!!caption && (
          <View style={styles.caption}>
            <RichText
              text={caption}
              mine={mine}
              onLongPress={hold}
              room={metaRoom({ message: newest, mine }, t)}
              style={[styles.captionText, { color: ink.text }]}
            />
          </View>
        )}
        <View style={[styles.time, caption ? styles.besideCaption : styles.onPhoto]}>
          <Text style={[styles.timeText, { color: caption ? ink.soft : colors.white }]}>
            {clock(newest.created_at)}
          </Text>
          {mine && <Ticks {...props} />}
        </View>
      </View>
      {selecting && (
        // Lies over everything, so that nothing inside reacts.
        <Tap
          role="checkbox"
          aria-checked={!!checked}
          aria-label={t.albumCount(items.length)}
          delayLongPress={300}
          onLongPress={hold}
          onPress={() => onToggle(items)}
          style={styles.cover}
        />
      )}
    </View>
  );
}

/** Words about one of them are about all. Where several have their own, each is read with its picture. */
function captionOf(items: readonly Message[]): string {
  const [first, ...others] = items.filter(({ body, e2e }) => body && e2e !== 'fail');
  return first && !others.length ? first.body : '';
}

function Ticks({ items, read, delivered }: AlbumRowProps) {
  const settled = read || delivered ? 'checks' : 'check';
  const unsettled = items.some(({ failed }) => failed) ? 'alert' : items.some(({ pending }) => pending) && 'clock';
  return <Icon name={unsettled || settled} size={fs(15)} strokeWidth={2.2} color={read ? colors.gold : colors.white} />;
}

const styles = StyleSheet.create({
  row: { marginHorizontal: -10, paddingHorizontal: 10, paddingVertical: 1.5 },
  checked: { backgroundColor: isDark ? 'rgba(233,180,76,0.22)' : 'rgba(178,67,42,0.14)' },
  // No wider than its pictures, whatever stands above and below them.
  frame: { maxWidth: GRID + 6, padding: 3, borderRadius: radius.lg },
  mine: { alignSelf: 'flex-end', borderBottomEndRadius: 4 },
  theirs: { alignSelf: 'flex-start', borderBottomStartRadius: 4, backgroundColor: colors.bubbleTheirs },
  name: { paddingHorizontal: 9, paddingVertical: 4, fontFamily: fonts.bodyBold, fontSize: fs(13) },
  tag: { marginHorizontal: 8, marginTop: 4 },
  quote: { marginHorizontal: 5, marginTop: 5 },
  time: {
    position: 'absolute',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    pointerEvents: 'none',
  },
  onPhoto: {
    end: 10,
    bottom: 8,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 10,
    backgroundColor: 'rgba(34,24,18,0.55)',
  },
  besideCaption: { end: 12, bottom: 7 },
  timeText: { fontFamily: fonts.bodyMedium, fontSize: fs(11), lineHeight: fs(14) },
  caption: { paddingHorizontal: 8, paddingTop: 5, paddingBottom: 4 },
  captionText: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(22) },
  cover: { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 },
});
