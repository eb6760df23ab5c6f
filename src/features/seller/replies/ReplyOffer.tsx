import { StyleSheet, Text, View } from 'react-native';
import { keepKeyboard } from '@/foundation/ui/keepKeyboard';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { matchQuickReplies, useQuickReplies } from './quickReplies';

interface ReplyOfferProps {
  /** The whole text of the chat's input field. */
  typed: string;
  onPick: (text: string) => void;
}

/** Suggests quick replies above the input field while the user types a shortcut. */
export function ReplyOffer({ typed, onPick }: ReplyOfferProps) {
  const offered = matchQuickReplies(useQuickReplies(), typed);
  if (!offered.length) return null;
  return (
    <View {...keepKeyboard} style={styles.card}>
      {offered.map(({ id, shortcut, text }) => (
        <Tap
          key={id}
          role="button"
          onPress={() => onPick(text)}
          style={({ pressed }) => [styles.row, pressed && styles.pressed]}
        >
          <Text style={styles.shortcut}>{`/${shortcut}`}</Text>
          <Text numberOfLines={1} style={styles.text}>
            {text}
          </Text>
        </Tap>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    marginHorizontal: 8,
    marginBottom: 8,
    paddingVertical: 4,
    borderRadius: radius.lg,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: colors.line,
    backgroundColor: colors.surface,
    boxShadow: '0px 4px 18px rgba(0,0,0,0.14)',
    elevation: 6,
    overflow: 'hidden',
  },
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    paddingHorizontal: space(4),
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  shortcut: { flexShrink: 0, fontFamily: fonts.bodyBold, fontSize: fs(15.5), color: colors.primary },
  text: { flexShrink: 1, fontFamily: fonts.body, fontSize: fs(15.5), color: colors.ink },
});
