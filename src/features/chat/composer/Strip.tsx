import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { keepKeyboard } from '@/foundation/ui/keepKeyboard';
import { IconButton } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';

interface StripProps {
  /** Drawn before the texts. */
  sign: ReactNode;
  title: string;
  text: string;
  closeLabel: string;
  onClose: () => void;
}

/** A strip above the text field with something that belongs to the new message and can be removed from it. */
export function Strip({ sign, title, text, closeLabel, onClose }: StripProps) {
  return (
    <View {...keepKeyboard} style={styles.strip}>
      <View style={styles.bar} />
      {sign}
      <View style={styles.texts}>
        {!!title && (
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
        )}
        <Text numberOfLines={1} style={styles.text}>
          {text}
        </Text>
      </View>
      <IconButton icon="close" label={closeLabel} onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginHorizontal: 8,
    marginTop: 8,
    borderRadius: radius.md,
    backgroundColor: colors.lineSoft,
    overflow: 'hidden',
  },
  bar: { alignSelf: 'stretch', width: 4, backgroundColor: colors.primary },
  // Each line is as wide as its text, which may run in the opposite direction of the layout.
  texts: { flex: 1, minWidth: 0, alignItems: 'flex-start', paddingVertical: 7, gap: 1 },
  title: { maxWidth: '100%', fontFamily: fonts.bodyBold, fontSize: fs(13.5), color: colors.primary },
  text: { maxWidth: '100%', fontFamily: fonts.body, fontSize: fs(14), color: colors.inkSoft },
});
