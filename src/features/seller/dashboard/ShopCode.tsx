import { StyleSheet, Text, View } from 'react-native';
import QRCode from 'react-native-qrcode-svg';
import { shopLink } from '@/foundation/links/links';
import { fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

/** The same in every theme, because cameras need a dark code on a light background. */
const DARK = '#1F4A3C';
const LIGHT = '#FFFFFF';

export function ShopCode({ owner, name }: { owner: string; name: string }) {
  const { t } = useI18n();
  return (
    <View style={styles.card}>
      <Text style={styles.name}>{name}</Text>
      <View role="img" aria-label={shopLink(owner)}>
        <QRCode value={shopLink(owner)} size={190} color={DARK} backgroundColor={LIGHT} />
      </View>
      <Text style={styles.hint}>{t.shopQrHint}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space(4), padding: space(6), backgroundColor: LIGHT },
  name: { fontFamily: fonts.display, fontSize: fs(21), lineHeight: fs(27), color: DARK, textAlign: 'center' },
  hint: { fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(20), color: '#6B5448', textAlign: 'center' },
});
