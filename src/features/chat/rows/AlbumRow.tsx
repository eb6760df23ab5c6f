import { useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { BubbleColorContext } from '@/bubbles/bubbleColours';
import { frameOf, HIGHLIGHTED, INSET, nameOf, ROW, SELECTED } from '@/bubbles/frameLook';
import { inkOf, nameColour } from '@/bubbles/ink';
import { MetaRow, metaRoom } from '@/bubbles/MetaRow';
import { AlbumBubble, GRID } from '@/bubbles/media/AlbumBubble';
import { Quote } from '@/bubbles/Quote';
import { RichText } from '@/bubbles/RichTextView';
import { ForwardedTag } from '@/bubbles/Tag';
import { matchesLayoutDirection } from '@/bubbles/textShape';
import { dropClick } from '@/foundation/ui/dropClick';
import { Tap } from '@/foundation/ui/kit';
import { contextMenuHandler } from '@/foundation/ui/sheets';
import { fonts, fs, highContrast } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';

interface AlbumRowProps {
  /** Oldest first. */
  items: readonly Message[];
  mine: boolean;
  read?: boolean;
  delivered?: boolean;
  name?: string;
  /** The message that the first item replies to. */
  quoted?: Message | null;
  quotedName?: string;
  selecting?: boolean;
  checked?: boolean;
  selected?: boolean;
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
  const state = stateOf(items);
  // The time goes at the end of the last line if that line has room for it.
  const beside = matchesLayoutDirection(caption) && !state.failed;
  const hold = () => {
    dropClick();
    onLongPress(items);
  };
  return (
    <View style={[styles.row, (checked || props.selected) && styles.checked]}>
      <View
        {...contextMenuHandler(() => onLongPress(items))}
        style={[frameOf(mine, false, false, own), styles.frame, props.selected && styles.selected]}
      >
        {!!name && (
          <Text numberOfLines={1} style={nameOf(nameColour(newest.sender_id), true, true)}>
            {name}
          </Text>
        )}
        {!!newest.forwarded && (
          <View style={styles.inset}>
            <ForwardedTag message={newest} color={ink.soft} />
          </View>
        )}
        {!!replyTo && (
          <Tap
            accessibilityHint={t.jumpToMessage}
            delayLongPress={300}
            onLongPress={hold}
            onPress={() => onQuotePress?.(replyTo)}
            style={styles.inset}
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
              room={beside ? metaRoom({ message: newest, mine }, t) : undefined}
              style={[styles.captionText, { color: ink.text }]}
            />
          </View>
        )}
        <MetaRow
          message={state}
          mine={mine}
          read={props.read}
          delivered={props.delivered}
          place={!caption ? 'onPhoto' : beside ? 'beside' : 'belowPhoto'}
        />
      </View>
      {selecting && (
        // Covers the whole row, so that nothing inside the album reacts to taps.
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

/** A single caption belongs to the whole album. With several, each one is shown with its own photo instead. */
function captionOf(items: readonly Message[]): string {
  const [first, ...others] = items.filter(({ body, e2e }) => body && e2e !== 'fail');
  return first && !others.length ? first.body : '';
}

/**
 * Combines the time of the newest item with the ticks of the least advanced one. A paused upload shows that on its
 * tile.
 */
function stateOf(items: readonly Message[]): Message {
  const [failed, pending] = [items.some((item) => item.failed), items.some((item) => item.pending)];
  return { ...items.at(-1)!, failed, pending, paused: false, waitWifi: false };
}

const styles = StyleSheet.create({
  row: ROW,
  checked: SELECTED,
  selected: HIGHLIGHTED,
  // Never wider than its pictures, whatever is above and below them.
  frame: { maxWidth: GRID + 6 + (highContrast ? 2 : 0), paddingHorizontal: 3, paddingVertical: 3 },
  inset: INSET,
  caption: { paddingHorizontal: 8, paddingTop: 5, paddingBottom: 4 },
  captionText: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(22) },
  cover: { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 },
});
