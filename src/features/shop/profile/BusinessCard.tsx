/*
 * Draws a contact's shop as a card from the record that `businessInfo` returns for their id. The
 * details come first, and a shop with products also gets a row that opens its catalogue.
 */
import { router } from 'expo-router';
import { useCallback } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Card, Row, Sep } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { businessInfo } from '../business';
import { categoryLabel } from '../categories';
import { OpenLine } from '../OpenLine';

/** A person's shop, for their contact page. Renders nothing if they have none. */
export function BusinessCard({ id, name }: { id: string; name: string }) {
  const { t, lang } = useI18n();
  // The loader changes only with `id`, so it stays the same function from one render to the next.
  const { value: shop } = useLoaded(useCallback(() => businessInfo(id), [id]));
  // This also covers the time while the record loads and a failed load, so the contact page shows
  // neither a spinner nor an error here. Hooks must stay above this line.
  if (!shop) return null;
  const { category, description, address, hours, email, website, products = 0 } = shop;
  // Missing details come in as null, undefined or an empty string. `!!` turns each into false,
  // which React skips; React Native accepts a bare string only inside `Text`.
  const linesOf = (...texts: (string | null | undefined)[]) =>
    texts.map(
      (text) =>
        !!text && (
          <Text key={text} style={styles.text}>
            {text}
          </Text>
        ),
    );
  const open = () => router.push({ pathname: '/business/catalogue', params: { owner: id, name } });
  return (
    <Card>
      <View style={styles.texts}>
        <View style={styles.top}>
          <Icon name="store" size={20} color={colors.forest} />
          <Text style={styles.title}>
            {[t.businessAccount, categoryLabel(t, lang, category)].filter(Boolean).join(' · ')}
          </Text>
        </View>
        {linesOf(description, address && `📍 ${address}`, hours && `🕒 ${hours}`)}
        <OpenLine hours={shop.auto} />
        {linesOf(email && `✉️ ${email}`, website && `🌐 ${website}`)}
      </View>
      {products > 0 && (
        <>
          <Sep />
          <Row icon="grid" title={t.catalogue} value={t.productsCount(products)} onPress={open} />
        </>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  texts: { alignItems: 'flex-start', gap: space(1.5), padding: space(4) },
  top: { flexDirection: 'row', alignItems: 'center', gap: space(2) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(15.5), lineHeight: fs(21), color: colors.forest },
  text: { fontFamily: fonts.body, fontSize: fs(15.5), lineHeight: fs(22), color: colors.ink },
});
