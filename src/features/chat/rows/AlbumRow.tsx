import { useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/icons/Icon';
import { Tap } from '@/foundation/kit';
import { colors, fonts, fs, isDark, radius } from '@/foundation/theme';
import { clock } from '@/foundation/times';
import { useI18n } from '@/i18n/engine';
import { BubbleColorContext } from '@/messages/bubbleColours';
import { dropClick } from '@/messages/dropClick';
import { nameColour } from '@/messages/ink';
import { AlbumBubble } from '@/messages/media/AlbumBubble';
import type { Message } from '@/messaging/types';

interface AlbumRowProps {
  /** Oldest first. */
  items: readonly Message[];
  mine: boolean;
  read?: boolean;
  delivered?: boolean;
  name?: string;
  selecting?: boolean;
  checked?: boolean;
  onToggle: (items: readonly Message[]) => void;
  onLongPress: (items: readonly Message[]) => void;
}

export function AlbumRow(props: AlbumRowProps) {
  const { items, mine, name, selecting, checked, onToggle, onLongPress } = props;
  const { t } = useI18n();
  const own = useContext(BubbleColorContext);
  const newest = items.at(-1)!;
  const hold = () => {
    dropClick();
    onLongPress(items);
  };
  return (
    <View style={[styles.row, checked && styles.checked]}>
      <View style={[styles.frame, mine ? [styles.mine, { backgroundColor: own }] : styles.theirs]}>
        {!!name && <Text style={[styles.name, { color: nameColour(newest.sender_id) }]}>{name}</Text>}
        <AlbumBubble items={items} mine={mine} onLongPress={hold} />
        <View style={styles.time}>
          <Text style={styles.timeText}>{clock(newest.created_at)}</Text>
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

function Ticks({ items, read, delivered }: AlbumRowProps) {
  const settled = read || delivered ? 'checks' : 'check';
  const unsettled = items.some(({ failed }) => failed) ? 'alert' : items.some(({ pending }) => pending) && 'clock';
  return <Icon name={unsettled || settled} size={fs(15)} strokeWidth={2.2} color={read ? colors.gold : colors.white} />;
}

const styles = StyleSheet.create({
  row: { marginHorizontal: -10, paddingHorizontal: 10, paddingVertical: 1.5 },
  checked: { backgroundColor: isDark ? 'rgba(233,180,76,0.22)' : 'rgba(178,67,42,0.14)' },
  frame: { maxWidth: '82%', padding: 3, borderRadius: radius.lg },
  mine: { alignSelf: 'flex-end', borderBottomEndRadius: 4 },
  theirs: { alignSelf: 'flex-start', borderBottomStartRadius: 4, backgroundColor: colors.bubbleTheirs },
  name: { paddingHorizontal: 9, paddingVertical: 4, fontFamily: fonts.bodyBold, fontSize: fs(13) },
  time: {
    position: 'absolute',
    end: 10,
    bottom: 8,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 10,
    backgroundColor: 'rgba(34,24,18,0.55)',
    pointerEvents: 'none',
  },
  timeText: { fontFamily: fonts.bodyMedium, fontSize: fs(11), lineHeight: fs(14), color: colors.white },
  cover: { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 },
});
