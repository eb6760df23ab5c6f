/*
 * Lets a buyer rate a shop with stars and an optional text. The form has no state of its own:
 * rating and text come from the draft stored for `order`, and each tap or keystroke writes the
 * whole draft back. Sending stores the review, drops the draft and then tells the parent through
 * `onSent`.
 */
import { StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { Button, Tap } from '@/foundation/ui/kit';
import { TextLine } from '@/foundation/ui/TextLine';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { addReview, LONGEST_REVIEW } from '../shops';
import { dropReviewDraft, keepReviewDraft, useReviewDraft } from './reviewDrafts';
import { MOST_STARS } from './Stars';

/** `order` is the id of the order that entitles the user to a review. */
export function ReviewForm({ order, onSent }: { order: string; onSent: () => void }) {
  const { t } = useI18n();
  const { busy, run } = useAttempt(t);
  // Without a stored draft this is rating 0 and an empty text, which keeps the send button
  // disabled until a star is tapped.
  const draft = useReviewDraft(order);
  const { rating, text } = draft;
  const send = () =>
    run(async () => {
      // Must come first: if it rejects, the lines below don't run, so the draft stays in the form
      // for another try.
      await addReview(order, rating, text);
      dropReviewDraft(order);
      showAlert('', t.reviewThanks);
      onSent();
    });
  // With a rating of 3, stars 1 to 3 are gold, but only the third radio is checked, as a radio
  // group has one choice. Spreading `draft` keeps the text when the rating changes, and the other
  // way round.
  return (
    <View style={styles.card}>
      <Text role="heading" style={styles.title}>
        {t.rateSeller}
      </Text>
      <View role="radiogroup" aria-label={t.yourRating} style={styles.stars}>
        {Array.from({ length: MOST_STARS }, (_, at) => at + 1).map((count) => (
          <Tap
            key={count}
            role="radio"
            aria-label={`${count}/${MOST_STARS}`}
            aria-checked={count === rating}
            onPress={() => keepReviewDraft({ ...draft, rating: count })}
            style={({ pressed }) => [styles.target, pressed && styles.pressed]}
          >
            <Text style={[styles.star, count <= rating && styles.given]}>★</Text>
          </Tap>
        ))}
      </View>
      <TextLine
        multiline
        label={t.reviewPlaceholder}
        value={text}
        maxLength={LONGEST_REVIEW}
        onChangeText={(text) => keepReviewDraft({ ...draft, text })}
      />
      <Button label={t.reviewSend} disabled={!rating} busy={busy} onPress={send} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: space(3), padding: space(4), borderRadius: radius.lg, backgroundColor: colors.surface },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.ink, textAlign: 'center' },
  stars: { flexDirection: 'row', justifyContent: 'center' },
  target: { width: 50, height: 50, alignItems: 'center', justifyContent: 'center', borderRadius: 25 },
  pressed: { transform: [{ scale: 0.9 }] },
  star: { fontSize: 34, lineHeight: 42, color: colors.line },
  given: { color: colors.gold },
});
