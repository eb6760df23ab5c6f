/*
 * Draws one report as a card: what was reported, by whom, why, with which evidence and how it was
 * handled. It changes nothing itself. Choices works out which buttons fit the report's state, and
 * a press goes up through onDecide as a Decision for the parent to carry out. While the parent
 * reports the card as busy, a spinner takes the place of the buttons.
 */
import { StyleSheet, Text } from 'react-native';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { Badge, Box, Btn, Card, fullWhen, Gap, Line, Muted, Spinner } from '../kit';
import { openChannel, openPerson } from '../places';
import type { ReportRow } from '../service';
import { Proof } from './Proof';

/**
 * The first two only settle the report, while the other three act on the person or the channel. A
 * new value also needs a case in the switch of AdminReports.
 */
export type Decision = 'dismiss' | 'handled' | 'warn' | 'suspend' | 'remove';

interface ReportCardProps {
  report: ReportRow;
  accent: string | false;
  /**
   * Hides all the buttons while true, so no second decision can start from this card.
   */
  busy: boolean;
  onDecide: (decision: Decision) => void;
}

export function ReportCard({ report, accent, busy, onDecide }: ReportCardProps) {
  const { t, lang } = useI18n();
  // Also decides whether Proof is shown, because reportDetail always asks for a report of kind
  // "user".
  const isPerson = report.kind === 'user';
  // Trimmed so that a reason made only of spaces shows the "no reason" text and not empty
  // quotation marks.
  const reason = report.reason.trim();
  // On a channel report target_name is the owner, so the heading has to take channel_name.
  const name = isPerson ? report.target_name : report.channel_name;
  // Either part may be empty. Both are filtered before joining, so a note without a handler's name
  // gets no stray dash, and the line is left out when neither exists.
  const handled = [report.handled_by_name && t.admHandledBy(report.handled_by_name), report.admin_note];
  return (
    <Card accent={accent}>
      <Line>
        <Badge tone={isPerson ? 'warn' : 'gold'} text={isPerson ? t.admReportUser : t.admReportChannel} />
        {report.status === 'actioned' && <Badge tone="good" text={t.admReportFilterActioned} />}
        {report.status === 'dismissed' && <Badge text={t.admReportFilterDismissed} />}
        <Gap />
        <Muted>{fullWhen(report.created_at, lang)}</Muted>
      </Line>
      <Line>
        <Text style={styles.name}>{name || '—'}</Text>
        {report.target_banned && <Badge tone="warn" text={t.admSuspended} />}
      </Line>
      <Muted>{origin(report, t)}</Muted>
      <Box title={t.admReportReason}>{reason ? `“${reason}”` : t.admReportNoReason}</Box>
      {isPerson && <Proof id={report.id} />}
      {!!report.post_body && (
        <Box title={t.admReportPost} lines={6}>
          {report.post_body}
        </Box>
      )}
      {handled.some(Boolean) && <Muted>{handled.filter(Boolean).join(' — ')}</Muted>}
      {busy ? <Spinner /> : <Choices report={report} onDecide={onDecide} />}
    </Card>
  );
}

/**
 * Builds the line on where a report came from, starting with the reporter. A channel report adds
 * the owner if known. A user report adds the place only if it has a conversation_id.
 */
function origin(report: ReportRow, t: Dictionary): string {
  const parts = [t.admReportBy(report.reporter_name || '—')];
  if (report.kind === 'channel') {
    if (report.target_name) parts.push(t.admOwner(report.target_name));
  } else if (report.conversation_id) {
    // A conversation without a title is described as a chat, one with a title as a group.
    parts.push(report.conversation_title ? t.admReportInGroup(report.conversation_title) : t.admReportInChat);
  }
  return parts.join(' · ');
}

function Choices({ report, onDecide }: Pick<ReportCardProps, 'report' | 'onDecide'>) {
  const { t } = useI18n();
  const { target_user: person, channel_id: channel } = report;
  const isOpen = report.status === 'open';
  // Warning and suspending need an open report and a known person who is not yet suspended. On a
  // channel report that person is the owner. Suspending has one more condition below: an admin can
  // be warned here but not suspended. A closed report keeps only the buttons that open the person
  // or channel.
  const canJudge = isOpen && !!person && !report.target_banned;
  return (
    <Line>
      {person && <Btn kind="ghost" icon="user" label={t.admViewPerson} onPress={() => openPerson(person)} />}
      {channel && <Btn kind="ghost" icon="megaphone" label={t.admViewChannel} onPress={() => openChannel(channel)} />}
      {isOpen && (
        <>
          <Btn kind="soft" label={t.admDismiss} onPress={() => onDecide('dismiss')} />
          <Btn icon="check" label={t.admMarkActioned} onPress={() => onDecide('handled')} />
        </>
      )}
      {canJudge && <Btn kind="soft" icon="alert" label={t.admWarn} onPress={() => onDecide('warn')} />}
      {canJudge && !report.target_is_admin && (
        <Btn kind="danger" icon="block" label={t.admSuspend} onPress={() => onDecide('suspend')} />
      )}
      {isOpen && channel && (
        <Btn kind="danger" icon="trash" label={t.admRemoveChannel} onPress={() => onDecide('remove')} />
      )}
    </Line>
  );
}

/**
 * flexShrink lets a long name give way to the badge beside it.
 */
const styles = StyleSheet.create({
  name: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.ink },
});
