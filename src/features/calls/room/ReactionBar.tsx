import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import Animated, { Easing, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { Tap } from '@/foundation/ui/kit';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { OVER } from './look';
import { FLOAT_MS, REACTIONS, type ReactionItem } from './reactions';

const STILL_MS = 2000;
const RISE = 360;

export function ReactionBar({ onPick }: { onPick: (index: number) => void }) {
  const { t } = useI18n();
  return (
    <View role="toolbar" aria-label={t.sendReaction} style={styles.bar}>
      {REACTIONS.map(({ emoji, label }, index) => (
        <Tap
          key={emoji}
          role="button"
          aria-label={t[label]}
          hitSlop={4}
          onPress={() => onPick(index)}
          style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
        >
          <Text style={styles.choiceEmoji}>{emoji}</Text>
        </Tap>
      ))}
    </View>
  );
}

export function FloatingReactions({ items }: { items: readonly ReactionItem[] }) {
  const { t } = useI18n();
  const newest = items[items.length - 1];
  return (
    <View style={styles.layer}>
      {items.map((item) => (
        <Floating key={item.key} item={item} />
      ))}
      <Text aria-live="polite" style={styles.unseen}>
        {/* The key makes screen readers announce the same reaction of the same person again. */}
        {newest && <Text key={newest.key}>{t.reactionFrom(newest.name || t.you, newest.emoji)}</Text>}
      </Text>
    </View>
  );
}

function Floating({ item }: { item: ReactionItem }) {
  const [isStill] = useState(reduceMotion);
  const [isShown, setShown] = useState(true);
  const risen = useSharedValue(0);

  useEffect(() => {
    if (!isStill) {
      risen.value = withTiming(1, { duration: FLOAT_MS, easing: Easing.out(Easing.quad) });
      return;
    }
    const timer = setTimeout(setShown, STILL_MS, false);
    return () => clearTimeout(timer);
  }, [isStill, risen]);

  const moving = useAnimatedStyle(() => {
    const at = risen.value;
    return {
      opacity: at < 0.6 ? 1 : (1 - at) / 0.4,
      transform: [
        { translateY: -RISE * at },
        { scale: at < 0.15 ? 0.6 + (0.55 * at) / 0.15 : 1.15 - (0.15 * (at - 0.15)) / 0.85 },
      ],
    };
  });

  if (!isShown) return null;
  return (
    <Animated.View aria-hidden style={[styles.item, { left: `${Math.round(100 * item.x)}%` }, !isStill && moving]}>
      <Text style={styles.emoji}>{item.emoji}</Text>
      {!!item.name && (
        <Text numberOfLines={1} style={styles.name}>
          {item.name}
        </Text>
      )}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  bar: {
    alignSelf: 'center',
    flexDirection: 'row',
    gap: 4,
    padding: 6,
    borderRadius: radius.pill,
    backgroundColor: OVER.panel,
  },
  choice: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  pressed: { backgroundColor: OVER.pressed },
  choiceEmoji: { fontFamily: fonts.body, fontSize: 26, lineHeight: 34, color: colors.white },
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none', overflow: 'hidden' },
  unseen: { position: 'absolute', width: 1, height: 1, opacity: 0 },
  item: { position: 'absolute', bottom: 220, maxWidth: 90, alignItems: 'center' },
  emoji: {
    fontFamily: fonts.body,
    fontSize: 40,
    lineHeight: 52,
    textShadowColor: 'rgba(0,0,0,0.35)',
    textShadowRadius: 8,
  },
  name: {
    maxWidth: '100%',
    fontFamily: fonts.bodySemi,
    fontSize: fs(12),
    color: OVER.ink,
    backgroundColor: OVER.panel,
    borderRadius: radius.sm,
    paddingHorizontal: 6,
    paddingVertical: 2,
    overflow: 'hidden',
  },
});
