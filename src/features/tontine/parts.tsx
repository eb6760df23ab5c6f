/** Components that the tontine screens share. */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';

interface BlockProps {
  /** Colour of a bar at the start of the block, which draws attention to it. */
  accent?: string;
  onPress?: () => void;
  children: ReactNode;
}

export function Block({ accent, onPress, children }: BlockProps) {
  const content = (
    <>
      {accent && <View style={[styles.bar, { backgroundColor: accent }]} />}
      {children}
    </>
  );
  if (!onPress) return <View style={styles.block}>{content}</View>;
  return (
    <Tap role="button" onPress={onPress} style={({ pressed }) => [styles.block, pressed && styles.pressed]}>
      {content}
    </Tap>
  );
}

export type Tone = 'ok' | 'bad' | 'warn' | 'mute';

export const Tag = ({ label, tone }: { label: string; tone: Tone }) => (
  <View style={[styles.tag, { backgroundColor: TONES[tone].back }]}>
    <Text style={[styles.tagText, { color: TONES[tone].ink }]}>{isolateNumber(label)}</Text>
  </View>
);

const TONES = {
  ok: { back: colors.forestTint, ink: colors.forest },
  // The dark theme has a light `danger`, on which white can't be read.
  bad: { back: colors.danger, ink: colors.surface },
  warn: { back: colors.tint, ink: colors.primary },
  mute: { back: colors.lineSoft, ink: colors.muted },
};

/** The most important line of a block. */
export const Headline = ({ children }: { children: ReactNode }) => <Text style={styles.headline}>{children}</Text>;

interface LineProps {
  children: ReactNode;
  strong?: boolean;
  /** Marks a problem that prevents what the user wants to do. */
  wrong?: boolean;
}

export const Line = ({ children, strong, wrong }: LineProps) => (
  <Text style={[styles.line, strong && styles.strong, wrong && styles.wrong]}>{children}</Text>
);

/** Heading of several blocks that belong together. */
export const Heading = ({ children }: { children: string }) => (
  <Text role="heading" aria-level={2} style={styles.heading}>
    {children}
  </Text>
);

/** Says that payments are in test mode, so that nobody thinks real money was paid. */
export function TestNotice() {
  const { t } = useI18n();
  return (
    <View role="note" style={styles.test}>
      <Text style={styles.testText}>{t.tnTest}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  block: {
    gap: space(2),
    padding: space(4),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
  bar: { position: 'absolute', top: 0, bottom: 0, start: 0, width: 4 },
  pressed: { opacity: 0.85 },
  tag: { flexShrink: 0, paddingHorizontal: space(2.5), paddingVertical: 3, borderRadius: radius.pill },
  tagText: { fontFamily: fonts.bodySemi, fontSize: fs(12.5) },
  headline: { fontFamily: fonts.display, fontSize: fs(20), lineHeight: fs(26), color: colors.ink },
  line: { fontFamily: fonts.body, fontSize: fs(14.5), lineHeight: fs(20), color: colors.muted },
  strong: { fontFamily: fonts.bodySemi, color: colors.ink },
  wrong: { fontFamily: fonts.bodySemi, color: colors.danger },
  heading: {
    marginTop: space(1),
    marginBottom: -space(2),
    fontFamily: fonts.display,
    fontSize: fs(18),
    color: colors.ink,
  },
  test: {
    paddingHorizontal: space(3),
    paddingVertical: space(2),
    borderRadius: radius.sm,
    backgroundColor: colors.goldTint,
  },
  testText: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), lineHeight: fs(18), color: colors.goldInk },
});
