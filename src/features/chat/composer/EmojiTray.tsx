import { useState } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Icon } from '@/foundation/ui/icons/Icon';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { useBack } from '@/foundation/ui/sheets/useBack';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { EmojiGrid } from '../emoji/EmojiGrid';
import { EmojiPicker } from '../emoji/EmojiPicker';
import { EmojiTabs, useEmojiTab } from '../emoji/EmojiTabs';
import type { ComposerCore } from './composerCore';
import { keepKeyboard } from './keepKeyboard';
import { keyboardRoom } from './keyboard';

const LOWEST = 270;

/** Stands where the keyboard stood. */
export function EmojiTray({ composer }: { composer: ComposerCore }) {
  const isOpen = composer.panels.use(({ below }) => below === 'emoji');
  return isOpen ? <OpenTray composer={composer} /> : null;
}

function OpenTray({ composer }: { composer: ComposerCore }) {
  const { t } = useI18n();
  const { writer } = composer;
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const { items, ...tabs } = useEmojiTab();
  const [width, setWidth] = useState(0);
  const [isSearching, setSearching] = useState(false);
  useBack(true, () => composer.open({ below: null }));
  const height = Math.max(keyboardRoom(insets.bottom), Math.min(LOWEST, 0.45 * window.height));

  return (
    <View
      {...keepKeyboard}
      style={[styles.tray, { height }]}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <View style={styles.top}>
        <Tap
          role="button"
          aria-label={t.searchEmoji}
          onPress={() => setSearching(true)}
          style={({ pressed }) => [styles.search, pressed && styles.pressed]}
        >
          <Icon name="search" size={18} color={colors.muted} />
          <Text numberOfLines={1} style={styles.hint}>
            {t.searchEmoji}
          </Text>
        </Tap>
        <IconButton icon="erase" label={t.delete} onPress={writer.erase} />
      </View>
      <EmojiTabs {...tabs} />
      {width > 0 && <EmojiGrid key={tabs.tab} items={items} width={width} onPick={writer.put} />}
      {isSearching && (
        <EmojiPicker
          toSearch
          onClose={() => setSearching(false)}
          onPick={(emoji) => {
            setSearching(false);
            writer.put(emoji);
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  tray: { backgroundColor: colors.surface, borderTopWidth: StyleSheet.hairlineWidth, borderColor: colors.line },
  top: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingStart: 12, paddingEnd: 6, paddingTop: 4 },
  search: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    borderRadius: radius.pill,
    backgroundColor: colors.lineSoft,
  },
  pressed: { opacity: 0.7 },
  hint: { flexShrink: 1, fontFamily: fonts.body, fontSize: fs(15), color: colors.muted },
});
