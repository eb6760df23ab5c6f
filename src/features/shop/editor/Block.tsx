import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';

/** Titled section of a long form. */
export const Block = ({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) => (
  <View style={styles.block}>
    <View style={styles.texts}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {!!hint && <Text style={styles.hint}>{hint}</Text>}
    </View>
    {children}
  </View>
);

const styles = StyleSheet.create({
  block: { gap: space(3) },
  texts: { gap: 2 },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.ink },
  hint: { fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(20), color: colors.muted },
});
