import { memo, type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import { FlatList, StyleSheet, Text, TextInput, useWindowDimensions, View } from 'react-native';
import { Icon } from '@/foundation/icons/Icon';
import { IconButton, Tap } from '@/foundation/kit';
import { SheetWindow } from '@/foundation/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/theme';
import { useI18n } from '@/i18n/engine';
import { type Emoji, emojiTabs, findEmoji, noteEmoji, recentEmoji } from './emojis';

const COLUMNS = 8;
const WIDEST = 520;
const MARGIN = 8;
const RECENT = 'recent';

export interface EmojiPickerProps {
  onPick: (emoji: string) => void;
  onClose: () => void;
}

/** Open as long as it is drawn. */
export function EmojiPicker({ onPick, onClose }: EmojiPickerProps) {
  const { t } = useI18n();
  const { width, height } = useWindowDimensions();
  const [recent] = useState(() => recentEmoji().map((emoji): Emoji => ({ emoji, name: '' })));
  const [tab, setTab] = useState(recent.length ? RECENT : emojiTabs()[0]!.key);
  const [words, setWords] = useState('');
  const isSearching = !!words.trim();
  const side = Math.floor((Math.min(width, WIDEST) - 2 * MARGIN) / COLUMNS);

  const items = useMemo(() => {
    if (words.trim()) return findEmoji(words);
    return tab === RECENT ? recent : (emojiTabs().find(({ key }) => key === tab)?.items ?? []);
  }, [words, tab, recent]);

  const picked = useRef(onPick);
  picked.current = onPick;
  const pick = useCallback((emoji: string) => {
    noteEmoji(emoji);
    picked.current(emoji);
  }, []);

  return (
    <SheetWindow
      visible
      onClose={onClose}
      style={{ height: 0.6 * height }}
      top={
        <>
          <View style={styles.search}>
            <Icon name="search" size={20} color={colors.muted} />
            <TextInput
              aria-label={t.searchEmoji}
              placeholder={t.searchEmoji}
              placeholderTextColor={colors.muted}
              selectionColor={colors.primary}
              autoCorrect={false}
              value={words}
              onChangeText={setWords}
              style={styles.words}
            />
            {!!words && <IconButton icon="close" label={t.cancel} onPress={() => setWords('')} />}
          </View>
          {!words && (
            <View role="tablist" style={styles.tabs}>
              {recent.length > 0 && (
                <Tab label="🕘" isChosen={tab === RECENT} onPress={() => setTab(RECENT)}>
                  <Icon name="clock" size={21} color={tab === RECENT ? colors.primary : colors.muted} />
                </Tab>
              )}
              {emojiTabs().map(({ key, icon }) => (
                <Tab key={key} label={icon} isChosen={tab === key} onPress={() => setTab(key)}>
                  <Text allowFontScaling={false} style={styles.tabIcon}>
                    {icon}
                  </Text>
                </Tab>
              ))}
            </View>
          )}
        </>
      }
    >
      {/* A new list begins at its top. */}
      <Grid key={isSearching ? 'search' : tab} items={items} side={side} onPick={pick} />
    </SheetWindow>
  );
}

function Tab({ label, isChosen, onPress, children }: TabProps) {
  return (
    <Tap
      role="tab"
      aria-label={label}
      aria-selected={isChosen}
      onPress={onPress}
      style={[styles.tab, isChosen && styles.chosen]}
    >
      {children}
    </Tap>
  );
}

interface TabProps {
  label: string;
  isChosen: boolean;
  onPress: () => void;
  children: ReactNode;
}

interface GridProps {
  items: readonly Emoji[];
  /** Of a cell. */
  side: number;
  onPick: (emoji: string) => void;
}

const Grid = memo(function Grid({ items, side, onPick }: GridProps) {
  const { t } = useI18n();
  return (
    <FlatList
      data={items}
      keyExtractor={({ emoji }) => emoji}
      renderItem={({ item }) => <Cell item={item} side={side} onPick={onPick} />}
      numColumns={COLUMNS}
      initialNumToRender={8}
      getItemLayout={(_, index) => ({ length: side, offset: side * index, index })}
      keyboardShouldPersistTaps="handled"
      ListEmptyComponent={<Text style={styles.nothing}>{t.noResults}</Text>}
      style={[styles.grid, { width: side * COLUMNS }]}
    />
  );
});

const Cell = memo(function Cell({ item, side, onPick }: { item: Emoji } & Omit<GridProps, 'items'>) {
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
  search: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2),
    minHeight: 46,
    marginHorizontal: space(4),
    marginBottom: space(1.5),
    paddingStart: space(3.5),
    borderRadius: radius.pill,
    backgroundColor: colors.lineSoft,
  },
  words: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingVertical: 0,
    fontFamily: fonts.body,
    fontSize: fs(16),
    color: colors.ink,
    outlineWidth: 0,
  },
  tabs: {
    flexDirection: 'row',
    paddingHorizontal: space(2),
    paddingBottom: space(1),
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
  },
  tab: {
    flex: 1,
    height: 44,
    borderRadius: radius.sm,
    alignItems: 'center',
    justifyContent: 'center',
    outlineOffset: -2,
  },
  chosen: { backgroundColor: colors.tint },
  tabIcon: { fontSize: 20 },
  grid: { flexGrow: 1, alignSelf: 'center' },
  cell: { alignItems: 'center', justifyContent: 'center', borderRadius: radius.sm, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  emoji: { fontSize: 28, lineHeight: 36 },
  nothing: {
    paddingVertical: space(8),
    fontFamily: fonts.body,
    fontSize: fs(15),
    color: colors.muted,
    textAlign: 'center',
  },
});
