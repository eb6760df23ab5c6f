import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, radius, space } from '@/foundation/ui/theme';
import { type Emoji, emojiTabs, recentEmoji } from './emojis';

const RECENT = 'recent';

/** The emoji under the selected tab. The recent ones don't change while the picker is open. */
export function useEmojiTab() {
  const [recent] = useState(() => recentEmoji().map((emoji): Emoji => ({ emoji, name: '' })));
  const [tab, choose] = useState(recent.length ? RECENT : emojiTabs()[0]!.key);
  const items = tab === RECENT ? recent : (emojiTabs().find(({ key }) => key === tab)?.items ?? []);
  return { tab, choose, items, hasRecent: recent.length > 0 };
}

export function EmojiTabs({ tab, choose, hasRecent }: Omit<ReturnType<typeof useEmojiTab>, 'items'>) {
  return (
    <View role="tablist" style={styles.tabs}>
      {hasRecent && (
        <Tab label="🕘" isChosen={tab === RECENT} onPress={() => choose(RECENT)}>
          <Icon name="clock" size={21} color={tab === RECENT ? colors.primary : colors.muted} />
        </Tab>
      )}
      {emojiTabs().map(({ key, icon }) => (
        <Tab key={key} label={icon} isChosen={tab === key} onPress={() => choose(key)}>
          <Text allowFontScaling={false} style={styles.icon}>
            {icon}
          </Text>
        </Tab>
      ))}
    </View>
  );
}

interface TabProps {
  label: string;
  isChosen: boolean;
  onPress: () => void;
  children: ReactNode;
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

const styles = StyleSheet.create({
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
  icon: { fontFamily: fonts.body, fontSize: 20, color: colors.ink },
});
