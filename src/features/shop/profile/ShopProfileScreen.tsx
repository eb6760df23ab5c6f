/** Public profile of a shop: its details, its reviews, and buttons to its products and its chat. */
import { router, useNavigation } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { Linking, StyleSheet, Text, View } from 'react-native';
import { Avatar, UserBadge } from '@/features/people';
import { report } from '@/features/reporting';
import { formatNumber } from '@/foundation/text/money';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Button, Card, Row } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { useLargeText } from '@/foundation/ui/longWord';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { isUnknownBlocked, startBusinessChat } from '@/messaging/chatService';
import { useExtras } from '@/session/extras';
import { useSession } from '@/session/SessionProvider';
import { businessInfo } from '../business';
import { categoryLabel } from '../categories';
import { placeLine } from '../labels';
import { OpenLine } from '../OpenLine';
import type { AutoReplyConfig } from '../openingHours';
import { type ShopProfile, shopProfile } from '../shops';
import { dateIn } from './dates';
import { ReviewForm } from './ReviewForm';
import { Reviews, useReviews } from './Reviews';

/** `isRating`: the user comes to write a review, so the form is at the top. */
export function ShopProfileScreen({ owner, isRating }: { owner: string; isRating: boolean }) {
  const { t } = useI18n();
  // A new `owner` gives a new loader; otherwise the function stays the same between renders.
  const shop = useLoaded(useCallback(() => shopProfile(owner), [owner]));
  // Null and undefined differ here: null means that the request succeeded but there is no such
  // shop to show, while undefined means that it is still running or has failed.
  return (
    <SettingsPage title={t.shopProfile}>
      {shop.value ? (
        <Shop shop={shop.value} isRating={isRating} reload={shop.load} />
      ) : shop.value === null ? (
        <EmptyState icon="store" text={t.shopUnavailable} />
      ) : (
        <WaitingScreen failed={shop.failed} retry={shop.load} />
      )}
    </SettingsPage>
  );
}

/** The shop's opening hours. Skips the request if the user has turned them off. */
function useHours(owner: string): AutoReplyConfig | null {
  const isWanted = useExtras().on('shopHours');
  const [hours, setHours] = useState<AutoReplyConfig | null>(null);
  useEffect(() => {
    if (!isWanted) return;
    // Set by the cleanup when the owner or the setting changes or the screen closes, so that a
    // late answer for one shop can't replace the hours of the next.
    let isOver = false;
    // The hours are an extra: a failed request is ignored and the rest of the profile shows
    // without them.
    businessInfo(owner).then(
      (shop) => !isOver && setHours(shop?.auto ?? null),
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [owner, isWanted]);
  return hours;
}

interface ShopProps {
  shop: ShopProfile;
  isRating: boolean;
  reload: () => void;
}

function Shop({ shop, isRating, reload }: ShopProps) {
  const { t, lang } = useI18n();
  // Owners see neither the catalogue and message buttons nor the report row on their own profile.
  // Without a signed-in user this is false.
  const isMine = useSession().user?.id === shop.id;
  const hours = useHours(shop.id);
  // Called here and not inside `Reviews`, because the review form needs `load` as well.
  const reviews = useReviews(shop.id);
  const { busy, run } = useAttempt(t);
  const navigation = useNavigation();
  const { id, name, rating, since, itemsSold, description, address, website } = shop;
  const count = (value: number) => formatNumber(value, lang);
  const isInTown = !!(shop.quarter || shop.city);
  // The address is added only behind a known quarter or city. Otherwise `place` is just what
  // `placeLine` returns, and an empty result leaves out the row.
  const place = placeLine(shop) + (isInTown && address ? ` — ${address}` : '');

  // The second function gives the one error with its own wording a text. For other errors it
  // returns false and leaves them to `useAttempt`.
  const write = () =>
    run(
      async () => {
        const conv = await startBusinessChat(id);
        // The user may have left this screen while the chat was being created.
        if (navigation.isFocused()) router.push(`/chat/${conv}`);
      },
      (error) => isUnknownBlocked(error) && t.unknownBlockedYou,
    );
  const openSite = () => {
    const address = /^https?:\/\//i.test(website!) ? website! : `https://${website}`;
    Linking.openURL(address).catch(() => {});
  };
  // With large text the month is shortened, since the date has just a third of the row's width.
  const isLarge = useLargeText();
  const openCatalogue = () => router.push({ pathname: '/business/catalogue', params: { owner: id, name } });

  // `canReview` is not a boolean: it holds the id of the order to review, which also selects the
  // draft. If it is empty, there is no form.
  const reviewForm = !!shop.canReview && (
    <ReviewForm
      order={shop.canReview}
      onSent={() => {
        // The rating and the review count come with the profile, the list from a request of its
        // own, so both are loaded again after sending.
        reload();
        reviews.load();
      }}
    />
  );

  // The form appears at most once: at the top when the user came to rate, otherwise just above the
  // reviews. `hours` is the schedule for `OpenLine`, whereas `shop.hours` is the text shown in the
  // details card. That card is left out when place, hours and website are all empty.
  return (
    <>
      {isRating && reviewForm}
      <View style={styles.head}>
        <Avatar id={id} name={name} path={shop.avatar_path} size={84} />
        <View style={styles.line}>
          <Text role="heading" style={styles.name}>
            {name}
          </Text>
          <UserBadge id={id} size={20} />
        </View>
        <View style={styles.line}>
          {shop.plan !== 'free' && <Text style={styles.pro}>{`★ ${t.planPro}`}</Text>}
          {!!shop.category && <Text style={styles.category}>{categoryLabel(t, lang, shop.category)}</Text>}
        </View>
        <OpenLine hours={hours} />
      </View>
      <View style={styles.tiles}>
        <Tile value={rating ? `★ ${rating}` : '—'} label={reviewCount(shop.reviews, t, lang)} />
        <Tile value={count(itemsSold)} label={t.shopStatSold} />
        <Tile
          value={since ? dateIn(since, lang, { month: isLarge ? 'short' : 'long', year: 'numeric' }) : '—'}
          label={t.shopStatSince}
        />
      </View>
      {!isMine && (
        <View style={styles.buttons}>
          <View style={styles.button}>
            <Button icon="grid" label={t.catalogue} onPress={openCatalogue} />
          </View>
          <View style={[styles.button, styles.second]}>
            <Button variant="ghost" icon="chat" label={t.message} busy={busy} onPress={write} />
          </View>
        </View>
      )}
      {!!description && (
        <Card title={t.shopAbout}>
          <Text style={styles.about}>{description}</Text>
        </Card>
      )}
      {!!(place || shop.hours || website) && (
        <Card>
          {!!place && <Row icon="pin" title={place} />}
          {!!shop.hours && <Row icon="clock" title={shop.hours} />}
          {!!website && <Row icon="link" title={website} onPress={openSite} />}
        </Card>
      )}
      {!isRating && reviewForm}
      <Reviews {...reviews} />
      {!isMine && (
        <Card>
          <Row
            icon="flag"
            danger
            title={t.rpShop}
            onPress={() => report({ title: t.rpTitle(name), target: id, conv: null, canBlock: true })}
          />
        </Card>
      )}
    </>
  );
}

/** `shopStatReviews` is a plural, so a single review needs another wording. */
function reviewCount(count: number, t: Dictionary, lang: string): string {
  // Without reviews the tile is labelled as the rating instead of showing a count of 0.
  if (!count) return t.shopStatRating;
  return count === 1 ? labelled(t.shopReviews, '1', lang) : `${formatNumber(count, lang)} ${t.shopStatReviews}`;
}

const Tile = ({ value, label }: { value: string; label: string }) => (
  <View style={styles.tile}>
    <Text numberOfLines={2} style={styles.value}>
      {value}
    </Text>
    <Text style={styles.small}>{label}</Text>
  </View>
);

/**
 * `flexShrink` on `name` lets a long name wrap and leaves room for the badge beside it. `pro`
 * needs `overflow: 'hidden'` because iOS otherwise doesn't clip a text's background to its rounded
 * corners.
 */
const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: space(2) },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space(2) },
  name: {
    flexShrink: 1,
    fontFamily: fonts.display,
    fontSize: fs(25),
    lineHeight: fs(32),
    color: colors.ink,
    textAlign: 'center',
  },
  pro: {
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.goldTint,
    fontFamily: fonts.bodyBold,
    fontSize: fs(13),
    color: colors.goldInk,
  },
  category: { fontFamily: fonts.bodyMedium, fontSize: fs(15), color: colors.muted },
  tiles: { flexDirection: 'row', gap: space(2) },
  tile: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    minHeight: 78,
    paddingHorizontal: space(2),
    paddingVertical: space(3),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  value: { fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: fs(21), color: colors.ink, textAlign: 'center' },
  small: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(17), color: colors.muted, textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: space(2) },
  button: { flex: 1 },
  second: { borderRadius: radius.lg, backgroundColor: colors.tint },
  about: { padding: space(4), fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(23), color: colors.inkSoft },
});
