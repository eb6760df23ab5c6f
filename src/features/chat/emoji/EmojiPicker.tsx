import { useMemo, useState } from 'react';
import { StyleSheet, TextInput, useWindowDimensions, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { IconButton } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { EmojiGrid } from './EmojiGrid';
import { EmojiTabs, useEmojiTab } from './EmojiTabs';
import { findEmoji } from './emojis';

const WIDEST = 520;

interface EmojiPickerProps {
  onPick: (emoji: string) => void;
  onClose: () => void;
  /** Focuses the search field at once. */
  toSearch?: boolean;
}

/** The picker is open while it is mounted. */
export function EmojiPicker({ onPick, onClose, toSearch }: EmojiPickerProps) {
  const { t } = useI18n();
  const { width, height } = useWindowDimensions();
  const { items, ...tabs } = useEmojiTab();
  const [words, setWords] = useState('');
  const hits = useMemo(() => (words.trim() ? findEmoji(words) : null), [words]);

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
              placeholderTextColor={colors.example}
              selectionColor={colors.primary}
              autoFocus={toSearch}
              autoCorrect={false}
              value={words}
              onChangeText={setWords}
              style={styles.words}
            />
            {!!words && <IconButton icon="close" label={t.cancel} onPress={() => setWords('')} />}
          </View>
          {!words && <EmojiTabs {...tabs} />}
        </>
      }
    >
      {/* The key makes a new list start at its top. */}
      <EmojiGrid
        key={hits ? 'search' : tabs.tab}
        items={hits ?? items}
        width={Math.min(width, WIDEST)}
        onPick={onPick}
      />
    </SheetWindow>
  );
}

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
});
