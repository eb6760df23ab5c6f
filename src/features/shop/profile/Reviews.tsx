/*
 * Loads a shop's reviews page by page and lists them. `useReviews` holds the loaded list and its
 * result is spread into `Reviews`, so the screen that calls the hook can also reload the list. A
 * first load or a reload starts again from one page, while `loadMore` appends to what is there.
 */
import { Fragment, useCallback } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Body, Button, Card, Sep } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { REVIEWS_AT_A_TIME, type ShopReview, shopReviews } from '../shops';
import { dateIn } from './dates';
import { Stars } from './Stars';

/**
 * A full page suggests that more may follow. With pages of 10, say, 7 rows end the list, while
 * exactly 10 offer another load; if that one returns nothing, the button disappears.
 */
const withPage = (before: readonly ShopReview[], page: readonly ShopReview[]) => ({
  all: [...before, ...page],
  hasMore: page.length === REVIEWS_AT_A_TIME,
});

export function useReviews(shop: string) {
  const { value, failed, load, change } = useLoaded(
    useCallback(async () => withPage([], await shopReviews(shop)), [shop]),
  );
  const { busy, run } = useOneAtATime();
  const loadMore = () =>
    run(async () => {
      // The number of reviews already loaded is where the next page starts. `change` below
      // compares it again: if 20 were loaded and a reload cut the list to 10, appending the page
      // from 20 would leave a gap, so it is dropped.
      const from = value?.all.length ?? 0;
      // A failure becomes null and changes nothing, so the button stays and can be pressed again.
      const page = await shopReviews(shop, from).catch(() => null);
      // The list may have been reloaded in the meantime.
      if (page) change((old) => (old?.all.length === from ? withPage(old.all, page) : old));
    });
  // `reviews` is undefined until a load succeeds, unlike the empty array of a shop without
  // reviews. `Reviews` relies on this to tell an error from "no reviews yet".
  return { reviews: value?.all, hasMore: !!value?.hasMore, failed, busy, load, loadMore };
}

export function Reviews({ reviews, hasMore, failed, busy, load, loadMore }: ReturnType<typeof useReviews>) {
  const { t } = useI18n();
  // The error shows only while there is no list, so a failure doesn't replace reviews that are
  // already loaded. Positions can serve as keys because `loadMore` only appends.
  return (
    <Card title={t.shopReviews}>
      {!reviews && failed && (
        <View style={styles.none}>
          <LoadError onRetry={load} />
        </View>
      )}
      {reviews?.length === 0 && <Body style={styles.none}>{t.noReviewsYet}</Body>}
      {reviews?.map((review, at) => (
        <Fragment key={at}>
          {at > 0 && <Sep inset={16} />}
          <Review review={review} at={at} />
        </Fragment>
      ))}
      {hasMore && <Button variant="ghost" label={t.moreReviews} busy={busy} onPress={loadMore} />}
    </Card>
  );
}

function Review({ review: { name, avatar_path, created_at, stars, comment }, at }: { review: ShopReview; at: number }) {
  const { lang } = useI18n();
  // The avatar's id is made up from the name and the position, which tells apart two reviewers
  // with the same name.
  return (
    <View style={styles.review}>
      <View style={styles.top}>
        <Avatar id={`${name}-${at}`} name={name} path={avatar_path} size={36} />
        <View style={styles.who}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Text style={styles.date}>
            {dateIn(created_at, lang, { day: 'numeric', month: 'short', year: 'numeric' })}
          </Text>
        </View>
        <Stars count={stars} size={14} />
      </View>
      {!!comment && <Text style={styles.comment}>{comment}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  none: { padding: space(4) },
  review: { gap: space(2), padding: space(4) },
  top: { flexDirection: 'row', alignItems: 'center', gap: space(3) },
  who: { alignItems: 'flex-start', flex: 1, minWidth: 0 },
  name: { fontFamily: fonts.bodySemi, fontSize: fs(15.5), lineHeight: fs(20), color: colors.ink },
  date: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(18), color: colors.muted },
  comment: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    fontFamily: fonts.body,
    fontSize: fs(15.5),
    lineHeight: fs(22),
    color: colors.inkSoft,
  },
});
