/** The bubble of a planned call: its time, the answers, and buttons to join or to set a reminder. */
import { router } from 'expo-router';
import { memo, useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { type EventBody, parseEvent } from '@/bubbles/contents';
import { inkOf } from '@/bubbles/ink';
import type { BubbleProps } from '@/bubbles/slots';
import { attempt, showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { ensurePermission } from '@/foundation/ui/permissions';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { clockOptions, dayAndClock } from '@/i18n/times';
import { setReminder } from '@/messaging/reminders';
import type { PollVote } from '@/messaging/types';
import { choiceOf } from '../polls/pollRules';
import { sendVote } from '../polls/sendVote';
import { nextChange, phaseOf, reminderTime } from './eventRules';
import { dateWords } from './eventTexts';

type EventBubbleProps = Pick<BubbleProps, 'message' | 'mine' | 'myId' | 'votes' | 'canVote' | 'onVoted'> & {
  onLongPress: () => void;
};

const NO_ANSWERS: readonly PollVote[] = [];
const LONGEST_TIMER_MS = 2 ** 31 - 1;

export const EventBubble = memo(function EventBubble(props: EventBubbleProps) {
  const event = parseEvent(props.message.body);
  const { t } = useI18n();
  if (!event) return <Text style={[styles.title, { color: inkOf(props.mine).text }]}>{t.event}</Text>;
  return <Event {...props} event={event} />;
});

/** Rerenders exactly when the event opens, starts and ends. */
function usePhase(at: number) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const next = nextChange(at, now);
    if (next === undefined) return;
    const timer = setTimeout(() => setNow(Date.now()), Math.min(LONGEST_TIMER_MS, Math.max(0, next - Date.now())));
    return () => clearTimeout(timer);
  }, [at, now]);
  return phaseOf(at, now);
}

function Event(props: EventBubbleProps & { event: EventBody }) {
  const { event, message, mine, myId, votes = NO_ANSWERS, canVote, onVoted, onLongPress } = props;
  const { title, at, video, link, lk } = event;
  const { t, lang } = useI18n();
  const phase = usePhase(at);
  const { run } = useOneAtATime();
  // On a slow network the answer is still on its way when the user asks for the reminder.
  const { run: runReminder } = useOneAtATime();
  const ink = inkOf(mine);
  const hold = { delayLongPress: 300, onLongPress };
  // The user's own bubble has a strong colour, so the button's ground and text swap their colours there.
  const filled = mine ? { ground: colors.white, text: OWN_GROUND } : { ground: colors.primary, text: colors.white };

  const own = choiceOf(votes, myId)[0];
  const answers = [
    ['✅', t.rsvpGoing],
    ['🤔', t.rsvpMaybe],
    ['❌', t.rsvpNo],
  ] as const;

  const answer = (value: number) =>
    run(async () => {
      if (message.pending || message.failed) return;
      const before = own === undefined ? [] : [own];
      await sendVote({ message, onVoted }, value === own ? [] : [value], before, t);
    });
  const join = () => router.push({ pathname: '/l/[code]', params: { code: link!, k: lk ?? '' } });
  const remind = () =>
    runReminder(async () => {
      if (!(await ensurePermission('notifications', t))) return;
      const key = lk ? `?k=${encodeURIComponent(lk)}` : '';
      const remindAt = reminderTime(at, Date.now());
      const isEarly = remindAt < at;
      await attempt(t, async () => {
        await setReminder({
          messageId: message.id,
          messageAt: message.created_at,
          conv: message.conversation_id,
          at: remindAt,
          title,
          body: isEarly ? t.eventStartsSoon : t.joinCall,
          isOfEvent: true,
          ...(link && { url: `ruzuvavi://l/${encodeURIComponent(link)}${key}` }),
        });
        showAlert('', isEarly ? t.reminderSet : t.reminderSetFor(dayAndClock(new Date(at).toISOString(), lang, t)));
      });
    });

  const isOpen = phase === 'soon' || phase === 'running';
  return (
    <View style={styles.bubble}>
      <View style={styles.head}>
        <View style={[styles.badge, { backgroundColor: mine ? ink.box : colors.tint }]}>
          <Icon name={video ? 'video' : 'phone'} size={22} color={mine ? colors.white : colors.primary} />
        </View>
        <View style={styles.words}>
          <Text style={[styles.title, { color: ink.text }]}>{title.slice(0, 200)}</Text>
          <Text style={[styles.small, { color: ink.soft }]}>
            {dateWords(at, lang, {
              weekday: 'long',
              day: 'numeric',
              month: 'long',
              ...clockOptions(),
            })}
          </Text>
        </View>
      </View>

      {phase === 'over' ? (
        <Text style={[styles.small, { color: ink.soft }]}>{t.eventOver}</Text>
      ) : canVote ? (
        <>
          {(!!link || phase === 'ahead' || phase === 'soon') && (
            <View style={styles.row}>
              {!!link && (
                <Tap
                  role="button"
                  {...hold}
                  onPress={join}
                  style={({ pressed }) => [
                    styles.button,
                    { backgroundColor: isOpen ? filled.ground : mine ? ink.box : colors.tint },
                    pressed && styles.pressed,
                  ]}
                >
                  <Text style={[styles.label, { color: isOpen ? filled.text : ink.link }]}>{t.joinCall}</Text>
                </Tap>
              )}
              {phase !== 'running' && (
                <Tap
                  role="button"
                  {...hold}
                  onPress={remind}
                  style={({ pressed }) => [
                    styles.button,
                    { borderWidth: 1.5, borderColor: ink.line },
                    pressed && styles.pressed,
                  ]}
                >
                  <Text style={[styles.label, { color: ink.link }]}>{t.remindMe}</Text>
                </Tap>
              )}
            </View>
          )}
          <View role="radiogroup" aria-label={title} style={styles.answers}>
            {answers.map(([sign, label], value) => {
              const count = votes.filter(({ options }) => options[0] === value).length;
              const isOwn = value === own;
              return (
                <Tap
                  key={sign}
                  role="radio"
                  aria-checked={isOwn}
                  aria-label={`${label} ${count}`}
                  {...hold}
                  onPress={() => answer(value)}
                  style={({ pressed }) => [
                    styles.chip,
                    { borderColor: isOwn ? filled.ground : ink.line },
                    isOwn && { backgroundColor: filled.ground },
                    pressed && styles.pressed,
                  ]}
                >
                  <Text numberOfLines={1} style={[styles.answer, { color: isOwn ? filled.text : ink.text }]}>
                    {`${sign} ${label}${count ? ` · ${count}` : ''}`}
                  </Text>
                </Tap>
              );
            })}
          </View>
        </>
      ) : null}
    </View>
  );
}

/** Has enough contrast on white in both themes. */
const OWN_GROUND = '#9A3620';

const styles = StyleSheet.create({
  bubble: { width: 262, maxWidth: '100%', gap: 9 },
  head: { flexDirection: 'row', gap: 10 },
  badge: { width: 42, height: 42, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, gap: 1 },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: fs(22) },
  small: { fontFamily: fonts.bodyMedium, fontSize: fs(13.5), lineHeight: fs(18) },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  answers: { flexDirection: 'row', flexWrap: 'wrap', gap: 4 },
  button: {
    flexGrow: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: radius.sm,
  },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(14) },
  chip: {
    flexGrow: 1,
    minHeight: 40,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: radius.pill,
    borderWidth: 1.5,
  },
  answer: { fontFamily: fonts.bodySemi, fontSize: fs(12.5) },
  pressed: { opacity: 0.75 },
});
