/*
 * Stacks an icon in a tinted box, a centred message and optional children in one column, and keeps
 * no state, so the caller decides when it appears.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from './icons/Icon';
import { colors, fonts, fs, radius, space } from './theme';

interface EmptyStateProps {
  icon: IconName;
  /**
   * Rendered without a check, so an empty string still leaves a text element with the column's
   * gaps around it.
   */
  text: string;
  /** What the user can do instead. */
  children?: ReactNode;
}

/** Explains why a list of chats or people is empty. */
export const EmptyState = ({ icon, text, children }: EmptyStateProps) => (
  <View style={styles.nothing}>
    <View style={styles.emblem}>
      <Icon name={icon} size={30} color={colors.primary} strokeWidth={1.6} />
    </View>
    <Text style={styles.why}>{text}</Text>
    {children}
  </View>
);

/**
 * The 30-pixel icon is centred in the fixed 64-pixel emblem, which leaves 17 on each side.
 * `maxWidth` keeps the message's lines short in a wide window.
 */
const styles = StyleSheet.create({
  nothing: { alignItems: 'center', gap: space(4), paddingHorizontal: space(8), paddingVertical: space(10) },
  emblem: {
    width: 64,
    height: 64,
    borderRadius: radius.lg,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  why: {
    maxWidth: 320,
    fontFamily: fonts.body,
    fontSize: fs(15.5),
    lineHeight: fs(22),
    color: colors.muted,
    textAlign: 'center',
  },
});
