import { router } from 'expo-router';
import { memo, useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, isDark, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type OfficialAccent, type OfficialCard, officialBlock, parseOfficial } from './contents';

const ACCENTS = {
  news: { color: colors.primary, ground: colors.tint, label: 'offNews', icon: 'megaphone' },
  feature: { color: colors.forest, ground: colors.forestTint, label: 'offFeature', icon: 'bell' },
  safety: { color: colors.danger, ground: colors.tint, label: 'offSafety', icon: 'shield' },
  tip: { color: colors.goldInk, ground: colors.goldTint, label: 'offTip', icon: 'alert' },
} as const satisfies Record<OfficialAccent, { color: string; ground: string; label: string; icon: IconName }>;

interface OfficialBubbleProps {
  body: string;
  onLongPress?: () => void;
}

/** An announcement from the Ruzuvavi team. */
export const OfficialBubble = memo(function OfficialBubble({ body, onLongPress }: OfficialBubbleProps) {
  const card = useMemo(() => parseOfficial(body), [body]);
  return card && <OfficialCardView card={card} onLongPress={onLongPress} />;
});

export function OfficialCardView({ card, onLongPress }: { card: OfficialCard; onLongPress?: () => void }) {
  const { t, lang } = useI18n();
  const { color, ground, label, icon } = ACCENTS[card.accent];
  const { t: title, b: text, c: action } = officialBlock(card, lang);
  return (
    <Tap
      aria-label={`${t[label]}. ${title}. ${text}`}
      delayLongPress={300}
      onLongPress={onLongPress}
      style={[styles.card, { backgroundColor: ground }]}
    >
      <View style={[styles.bar, { backgroundColor: color }]} />
      <View style={styles.content}>
        <View style={styles.tag}>
          <Icon name={icon} size={fs(14)} color={color} strokeWidth={2.2} />
          <Text style={[styles.tagText, { color }]}>{t[label].toUpperCase()}</Text>
        </View>
        <Text style={styles.title}>{title}</Text>
        {!!text && <Text style={styles.text}>{text}</Text>}
        {card.cta && !!action && (
          <Tap
            role="button"
            delayLongPress={300}
            onLongPress={onLongPress}
            onPress={() => router.push(card.cta as Parameters<typeof router.push>[0])}
            style={({ pressed }) => [styles.button, { backgroundColor: color }, pressed && styles.pressed]}
          >
            <Text style={styles.action}>{action}</Text>
          </Tap>
        )}
      </View>
    </Tap>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    width: 340,
    minWidth: 260,
    maxWidth: '100%',
    borderRadius: radius.lg,
    overflow: 'hidden',
    cursor: 'auto',
  },
  bar: { width: 5 },
  content: { flexShrink: 1, flexGrow: 1, padding: 14, gap: 8 },
  tag: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  tagText: { fontFamily: fonts.bodyBold, fontSize: fs(11.5), letterSpacing: 0.8 },
  title: { fontFamily: fonts.display, fontSize: fs(19), lineHeight: fs(24), color: colors.ink },
  text: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21.5), color: colors.inkSoft },
  button: {
    alignSelf: 'flex-start',
    justifyContent: 'center',
    minHeight: 44,
    marginTop: 4,
    paddingHorizontal: 18,
    paddingVertical: 8,
    borderRadius: radius.pill,
  },
  pressed: { opacity: 0.85 },
  // The accent colours are light in the dark theme, so the label on them is dark.
  action: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: isDark ? colors.ground : colors.white },
});
