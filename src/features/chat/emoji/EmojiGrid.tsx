import { memo, useCallback, useRef, useState } from 'react';
import { FlatList, type GestureResponderEvent, StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { dropClick } from '@/messages/dropClick';
import { type Emoji, noteEmoji } from './emojis';
import { tonesOf } from './tones';

const COLUMNS = 8;
const WIDEST_CELL = 63;
const MARGIN = 8;

interface EmojiGridProps {
  items: readonly Emoji[];
  /** What there is for the grid, in points. */
  width: number;
  onPick: (emoji: string) => void;
}

interface Toned {
  tones: readonly string[];
  /** Where the finger holds the emoji, from the top of the grid. */
  y: number;
}

/** Emoji to pick from. A held one offers its skin tones. */
export function EmojiGrid({ items, width, onPick }: EmojiGridProps) {
  const { t } = useI18n();
  const room = width - 2 * MARGIN;
  const columns = Math.max(COLUMNS, Math.ceil(room / WIDEST_CELL));
  const side = Math.floor(room / columns);
  const [toned, setToned] = useState<Toned | null>(null);
  const frame = useRef<View>(null);

  const picked = useRef(onPick);
  picked.current = onPick;
  const pick = useCallback((emoji: string) => {
    setToned(null);
    noteEmoji(emoji);
    picked.current(emoji);
  }, []);
  const hold = useCallback((emoji: string, pageY: number) => {
    const tones = tonesOf(emoji);
    if (!tones.length) return;
    dropClick();
    frame.current?.measure((_x, _y, _width, _height, _left, top) => setToned({ tones, y: pageY - top }));
  }, []);

  return (
    <View ref={frame} style={styles.frame}>
      <FlatList
        key={columns}
        data={items}
        keyExtractor={({ emoji }) => emoji}
        renderItem={({ item }) => <Cell item={item} side={side} onPick={pick} onHold={hold} />}
        numColumns={columns}
        initialNumToRender={6}
        maxToRenderPerBatch={6}
        windowSize={5}
        getItemLayout={(_, index) => ({ length: side, offset: side * index, index })}
        keyboardShouldPersistTaps="handled"
        ListEmptyComponent={<Text style={styles.nothing}>{t.noResults}</Text>}
        style={[styles.grid, { width: side * columns }]}
      />
      {toned && (
        <>
          <Tap role="button" aria-label={t.cancel} onPress={() => setToned(null)} style={StyleSheet.absoluteFill} />
          <View style={[styles.tones, { top: Math.max(2, toned.y - 1.75 * side) }]}>
            {toned.tones.map((emoji) => (
              <Cell key={emoji} item={{ emoji, name: '' }} side={side} onPick={pick} />
            ))}
          </View>
        </>
      )}
    </View>
  );
}

interface CellProps {
  item: Emoji;
  side: number;
  onPick: (emoji: string) => void;
  onHold?: (emoji: string, pageY: number) => void;
}

const Cell = memo(function Cell({ item, side, onPick, onHold }: CellProps) {
  const { emoji, name } = item;
  return (
    <Tap
      role="button"
      aria-label={name || emoji}
      onPress={() => onPick(emoji)}
      delayLongPress={300}
      onLongPress={onHold && ((event) => onHold(emoji, heightOf(event)))}
      style={({ pressed }) => [styles.cell, { width: side, height: side }, pressed && styles.pressed]}
    >
      <Text allowFontScaling={false} style={styles.emoji}>
        {emoji}
      </Text>
    </Tap>
  );
});

/** A browser tells of fingers in a list. */
const heightOf = ({ nativeEvent: { pageY, touches } }: GestureResponderEvent) => pageY ?? touches?.[0]?.pageY ?? 0;

const styles = StyleSheet.create({
  frame: { flex: 1, minHeight: 0 },
  grid: { flexGrow: 1, alignSelf: 'center' },
  cell: { alignItems: 'center', justifyContent: 'center', borderRadius: radius.sm, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  emoji: { fontSize: 28, lineHeight: 36 },
  tones: {
    position: 'absolute',
    alignSelf: 'center',
    flexDirection: 'row',
    padding: 4,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    elevation: 8,
    boxShadow: '0px 4px 18px rgba(0,0,0,0.2)',
  },
  nothing: {
    paddingVertical: space(8),
    fontFamily: fonts.body,
    fontSize: fs(15),
    color: colors.muted,
    textAlign: 'center',
  },
});
