import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

const QUICK = ['👍', '❤️', '😂', '😮', '😢', '🙏'];

interface QuickReactionsProps {
  /** The user's own reaction, if there is one. */
  mine?: string;
  onPick: (emoji: string) => void;
  onMore: () => void;
}

export function QuickReactions({ mine, onPick, onMore }: QuickReactionsProps) {
  const { t } = useI18n();
  const emojis = mine && !QUICK.includes(mine) ? [...QUICK, mine] : QUICK;
  return (
    <View role="group" aria-label={t.reactions} style={styles.pill}>
      {emojis.map((emoji) => (
        <Tap
          key={emoji}
          role="button"
          aria-label={emoji}
          aria-pressed={emoji === mine}
          onPress={() => onPick(emoji)}
          style={({ pressed }) => [styles.cell, emoji === mine && styles.mine, pressed && styles.pressed]}
        >
          <Text allowFontScaling={false} style={styles.emoji}>
            {emoji}
          </Text>
        </Tap>
      ))}
      <Tap
        role="button"
        aria-label={t.moreReactions}
        onPress={onMore}
        style={({ pressed }) => [styles.cell, pressed && styles.pressed]}
      >
        <View style={styles.more}>
          <Icon name="plus" size={20} color={colors.inkSoft} />
        </View>
      </Tap>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    padding: 4,
    borderRadius: 28,
    backgroundColor: colors.surface,
    boxShadow: '0px 4px 18px rgba(0,0,0,0.18)',
  },
  cell: {
    // Lets eight buttons fit side by side on a narrow phone.
    flexShrink: 1,
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mine: { backgroundColor: colors.tint },
  pressed: { transform: [{ scale: 1.2 }] },
  emoji: { fontFamily: fonts.body, fontSize: 27, lineHeight: 36, color: colors.ink },
  more: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.lineSoft,
  },
});
