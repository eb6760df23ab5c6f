/** The bubble of a poll: its options with their vote counts, and who voted for what. */
import { memo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { parsePoll } from '@/bubbles/contents';
import { inkOf } from '@/bubbles/ink';
import type { BubbleProps } from '@/bubbles/slots';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { Sheet } from '@/foundation/ui/sheets';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { listed } from '@/i18n/listed';
import type { PollVote } from '@/messaging/types';
import { choiceAfterTap, choiceOf } from './pollRules';
import { sendVote } from './sendVote';

type PollBubbleProps = Pick<BubbleProps, 'message' | 'mine' | 'myId' | 'votes' | 'canVote' | 'nameOf' | 'onVoted'> & {
  onLongPress: () => void;
};

const NO_VOTES: readonly PollVote[] = [];

export const PollBubble = memo(function PollBubble(props: PollBubbleProps) {
  const { message, mine, myId, votes = NO_VOTES, canVote, nameOf, onVoted, onLongPress } = props;
  const { t, lang } = useI18n();
  const [showsVoters, setShowsVoters] = useState(false);
  const ink = inkOf(mine);
  const fill = mine ? ink.accent : colors.primary;
  const poll = parsePoll(message.body);
  if (!poll) return <Text style={[styles.question, { color: ink.text }]}>{t.poll}</Text>;

  const own = choiceOf(votes, myId);
  const voters = poll.o.map((_, option) => votes.filter(({ options }) => options.includes(option)));
  const most = Math.max(1, ...voters.map(({ length }) => length));
  const hasVotes = votes.some(({ options }) => options.length > 0);
  // Without a network, the votes of a poll that was never open before are unknown.
  const isKnown = !!props.votes;
  const hold = { delayLongPress: 300, onLongPress };

  const vote = (option: number) => {
    if (!canVote || message.pending || message.failed) return;
    sendVote({ message, onVoted }, choiceAfterTap(own, option, poll.multi), own, t);
  };

  return (
    <View style={styles.bubble}>
      <View>
        <View style={styles.head}>
          <Icon name="poll" size={16} color={ink.soft} />
          <Text style={[styles.kind, { color: ink.soft }]}>{poll.multi ? t.pollMulti : t.pollSingle}</Text>
        </View>
        <Text style={[styles.question, { color: ink.text }]}>{poll.q}</Text>
      </View>

      <View role={poll.multi ? 'group' : 'radiogroup'} aria-label={poll.q}>
        {poll.o.map((text, option) => {
          const isChosen = own.includes(option);
          const count = voters[option]!.length;
          return (
            <Tap
              key={option}
              role={poll.multi ? 'checkbox' : 'radio'}
              aria-checked={isChosen}
              aria-disabled={!canVote}
              aria-label={isKnown ? `${text}, ${t.votesCount(count)}` : text}
              {...hold}
              onPress={() => vote(option)}
              style={({ pressed }) => [styles.option, pressed && styles.pressed]}
            >
              <Icon name={isChosen ? 'checkCircle' : 'circle'} size={21} color={isChosen ? fill : ink.soft} />
              <View style={styles.answer}>
                <View style={styles.line}>
                  <Text style={[styles.text, { color: ink.text }]}>{text}</Text>
                  <Text style={[styles.count, { color: ink.soft }]}>{isKnown && count}</Text>
                </View>
                <View style={[styles.bar, { backgroundColor: ink.line }]}>
                  <View style={[styles.bar, { backgroundColor: fill, width: `${(100 * count) / most}%` }]} />
                </View>
              </View>
            </Tap>
          );
        })}
      </View>

      <Tap
        role="button"
        aria-disabled={!hasVotes}
        disabled={!hasVotes}
        // It has no name yet.
        aria-hidden={!isKnown}
        {...hold}
        onPress={() => setShowsVoters(true)}
        style={({ pressed }) => [styles.foot, { borderColor: ink.line }, pressed && styles.pressed]}
      >
        <Text style={[styles.kind, { color: hasVotes ? ink.link : ink.soft }]}>
          {hasVotes ? t.viewVotes : isKnown ? t.noVotesYet : ' '}
        </Text>
      </Tap>
      <Sheet
        visible={showsVoters}
        onClose={() => setShowsVoters(false)}
        title={poll.q}
        options={poll.o.map((text, option) => ({
          label: `${text} · ${voters[option]!.length}`,
          hint:
            listed(
              // Who has left the group has no name here.
              voters[option]!.map(({ user_id }) => nameOf?.(user_id) || t.someone),
              lang,
            ) || '—',
          onPress() {},
        }))}
      />
    </View>
  );
});

const styles = StyleSheet.create({
  bubble: { width: 250, maxWidth: '100%', gap: 6 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6, marginBottom: 2 },
  kind: { flexShrink: 1, fontFamily: fonts.bodySemi, fontSize: fs(13), lineHeight: fs(18) },
  question: { fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: fs(22) },
  option: { flexDirection: 'row', gap: 9, minHeight: 44, paddingVertical: 6 },
  pressed: { opacity: 0.7 },
  answer: { flex: 1, gap: 5 },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  // In the browser, a long word would otherwise push the count out of the bubble.
  text: { flex: 1, minWidth: 0, fontFamily: fonts.bodyMedium, fontSize: fs(15), lineHeight: fs(21) },
  count: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), lineHeight: fs(21) },
  bar: { height: 5, borderRadius: 3 },
  foot: { minHeight: 42, alignItems: 'center', justifyContent: 'center', borderTopWidth: StyleSheet.hairlineWidth },
});
