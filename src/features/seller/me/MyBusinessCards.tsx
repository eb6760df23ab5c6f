/** Cards on the Me tab that lead to the user's shop, or to the tools to open one. */
import { type Href, router } from 'expo-router';
import { useCallback } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { countOrders, readBusiness } from '@/features/shop';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Card, Row, Sep } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useSession } from '@/session/SessionProvider';
import { shareShop } from '../shareShop';

const go = (path: Href) => router.push(path);

export function MyBusinessCard() {
  const { t } = useI18n();
  const { user } = useSession();
  const uid = user?.id ?? '';
  const shop = useLoaded(useCallback(() => readBusiness(uid), [uid])).value;
  const toAnswer = useLoaded(useCallback(() => countOrders(uid, 'answer'), [uid])).value ?? 0;
  const toDeliver = useLoaded(useCallback(() => countOrders(uid, 'deliver'), [uid])).value ?? 0;
  const name = shop?.name?.trim();
  const waiting = toAnswer + toDeliver;
  const news = toAnswer ? t.shopNewOrders(toAnswer) : toDeliver ? t.shopToDeliver(toDeliver) : t.myShopHint;
  return (
    <Card title={t.meSecBusiness}>
      <Row
        icon="store"
        title={name || t.myShop}
        value={news}
        right={waiting > 0 ? <Count count={waiting} /> : undefined}
        onPress={() => go('/business/shop')}
      />
      <Sep />
      <Row
        icon="eye"
        title={t.viewShopProfile}
        onPress={() => router.push({ pathname: '/business/catalogue', params: { owner: uid } })}
      />
      <Sep />
      <Row icon="share" title={t.shopShare} onPress={() => shareShop(uid, name || user?.name || '', t)} />
      <Sep />
      <Row icon="checkCircle" title={t.bdgMyTitle} value={t.bdgMyHint} onPress={() => go('/settings/badge')} />
    </Card>
  );
}

const Count = ({ count }: { count: number }) => (
  <View aria-hidden style={styles.badge}>
    <Text allowFontScaling={false} style={styles.count}>
      {count > 99 ? '99+' : count}
    </Text>
  </View>
);

export function BusinessToolsCard() {
  const { t } = useI18n();
  return (
    <Card title={t.meSecBusiness}>
      <Row icon="store" title={t.businessTools} value={t.businessToolsHint} onPress={() => go('/business')} />
    </Card>
  );
}

const styles = StyleSheet.create({
  badge: {
    minWidth: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 12,
    backgroundColor: colors.primary,
  },
  count: { fontFamily: fonts.bodyBold, fontSize: fs(13), color: colors.white },
});
