import { memo, useCallback, useRef } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type Emoji, noteEmoji } from './emojis';

const COLUMNS = 8;
const WIDEST_CELL = 63;
const MARGIN = 8;

interface EmojiGridProps {
  items: readonly Emoji[];
  /** Available width, in points. */
  width: number;
  onPick: (emoji: string) => void;
}

/** A grid of emoji to pick from. */
export function EmojiGrid({ items, width, onPick }: EmojiGridProps) {
  const { t } = useI18n();
  const room = width - 2 * MARGIN;
  const columns = Math.max(COLUMNS, Math.ceil(room / WIDEST_CELL));
  const side = Math.floor(room / columns);

  const picked = useRef(onPick);
  picked.current = onPick;
  const pick = useCallback((emoji: string) => {
    noteEmoji(emoji);
    picked.current(emoji);
  }, []);

  return (
    <View style={styles.frame}>
      <FlatList
        key={columns}
        data={items}
        keyExtractor={({ emoji }) => emoji}
        renderItem={({ item }) => <Cell item={item} side={side} onPick={pick} />}
        numColumns={columns}
        initialNumToRender={6}
        maxToRenderPerBatch={6}
        windowSize={5}
        getItemLayout={(_, index) => ({ length: side, offset: side * index, index })}
        keyboardShouldPersistTaps="handled"
        ListEmptyComponent={<Text style={styles.nothing}>{t.noResults}</Text>}
        style={[styles.grid, { width: side * columns }]}
      />
    </View>
  );
}

interface CellProps {
  item: Emoji;
  side: number;
  onPick: (emoji: string) => void;
}

const Cell = memo(function Cell({ item, side, onPick }: CellProps) {
  const { emoji, name } = item;
  return (
    <Tap
      role="button"
      aria-label={name || emoji}
      onPress={() => onPick(emoji)}
      style={({ pressed }) => [styles.cell, { width: side, height: side }, pressed && styles.pressed]}
    >
      <Text allowFontScaling={false} style={styles.emoji}>
        {emoji}
      </Text>
    </Tap>
  );
});

const styles = StyleSheet.create({
  frame: { flex: 1, minHeight: 0 },
  grid: { flexGrow: 1, alignSelf: 'center' },
  cell: { alignItems: 'center', justifyContent: 'center', borderRadius: radius.sm, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  emoji: { fontFamily: fonts.body, fontSize: 28, lineHeight: 36, color: colors.ink },
  nothing: {
    paddingVertical: space(8),
    fontFamily: fonts.body,
    fontSize: fs(15),
    color: colors.muted,
    textAlign: 'center',
  },
});
