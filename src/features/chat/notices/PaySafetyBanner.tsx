import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { Spoken } from '@/foundation/ui/Spoken';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { LongText } from './LongText';

export function PaySafetyBanner({ visible, onDismiss }: { visible: boolean; onDismiss: () => void }) {
  const { t } = useI18n();
  if (!visible) return null;
  return (
    <View style={styles.bar}>
      <Spoken text={`${t.payWarnTitle}. ${t.payWarnBody}`} />
      <View style={styles.icon}>
        <Icon name="shield" size={18} color={colors.goldInk} />
      </View>
      <View style={styles.texts}>
        <LongText>
          <Text style={styles.title}>{t.payWarnTitle}</Text>
          <Text style={styles.body}>{t.payWarnBody}</Text>
        </LongText>
        <Tap
          role="button"
          onPress={() => onDismiss()}
          style={({ pressed }) => [styles.button, pressed && { opacity: 0.6 }]}
        >
          <Text style={styles.label}>{t.payWarnDismiss}</Text>
        </Tap>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    gap: 10,
    paddingTop: 12,
    paddingHorizontal: 16,
    backgroundColor: colors.goldTint,
    borderBottomWidth: 1,
    borderBottomColor: colors.line,
  },
  icon: { paddingTop: 1 },
  texts: { flex: 1 },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(14), lineHeight: fs(20), color: colors.goldInk },
  body: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(18), color: colors.inkSoft, marginTop: 2 },
  button: { minHeight: 44, paddingStart: 16, marginEnd: -4, alignSelf: 'flex-end', justifyContent: 'center' },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(14), color: colors.goldInk, paddingHorizontal: 4 },
});
