/*
 * Shows the user and channel reports for a chosen status and carries out the decision made on a
 * card. A press travels from ReportCard to decide, which asks for a note where one is needed and
 * then sends the backend calls through run under the report's id. Warnings and suspensions share a
 * path of two steps, first the person and then the report. A map held in a ref remembers where
 * that path stopped after the first step, so that a retry does not punish the person twice.
 */
import { useCallback, useRef, useState } from 'react';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { AdminShell, Chips, forTeam, Muted, PagedList, useActions, useConfirm, usePages } from '../kit';
import {
  banUser,
  isReportOpen,
  type ReportRow,
  type ReportStatus,
  removeChannel,
  reports,
  setReport,
  warnUser,
} from '../service';
import { type Decision, ReportCard } from './ReportCard';

/**
 * Goes both to the query and to usePages, so the two agree on the size of a full page.
 */
const PAGE = 30;

/**
 * Asks the backend again because the card may be out of date. The throw stops the run callback
 * before the action that follows it.
 */
async function checkIsOpen(report: ReportRow): Promise<void> {
  if (!(await isReportOpen(report))) throw new Error('somebody has already handled this report');
}

export const AdminReports = forTeam((t) => t.admReports, Reports);

function Reports() {
  const { t } = useI18n();
  const [filter, setFilter] = useState<ReportStatus | 'all'>('open');
  // useCallback keeps the same loader between renders and makes a new one only when the filter
  // changes.
  const pages = usePages<ReportRow>(
    useCallback((before) => reports(filter, before, PAGE), [filter]),
    PAGE,
  );
  const { busy, run } = useActions(pages.load);
  const [confirmWindow, ask] = useConfirm();
  /** Reports whose person was warned or suspended but which could not be closed. A retry only closes the report. */
  const halfDone = useRef(new Map<string, { decision: Decision; note: string }>());

  // A null note ends a decision with nothing sent. The checks compare with null and not with falsy
  // values, so an empty note on a dismissal still counts as an answer.
  const decide = async (report: ReportRow, decision: Decision) => {
    const { kind, id, target_user: person, channel_id: channel } = report;
    // Dropping a missing name leaves the hint alone, without an empty line above it.
    const about = (name: string | null, hint: string) => [name, hint].filter(Boolean).join('\n');
    /** Warns or suspends the reported person first, then closes the report with a note. */
    const judge = async (label: string, options: object, act: (person: string, note: string) => Promise<unknown>) => {
      let said = halfDone.current.get(id);
      // Only the same decision counts as a retry. After a warning whose report stayed open, a
      // second "warn" reuses the stored note and only closes the report, while "suspend" asks for
      // a new note and runs in full.
      const isRetry = said?.decision === decision;
      if (!isRetry) {
        const note = await ask({ title: label, confirmLabel: label, noteRequired: true, ...options });
        if (note === null) return;
        said = { decision, note };
      }
      await run(id, async () => {
        if (!said || !person) return;
        if (!isRetry) {
          // Comes before the action, so nobody is warned or suspended over a report that another
          // admin has just closed.
          await checkIsOpen(report);
          await act(person, said.note);
        }
        // Must stand between the two calls. If act throws, nothing is stored and the next press
        // starts afresh; if setReport throws, the entry remains and the next press skips act.
        halfDone.current.set(id, said);
        await setReport(kind, id, 'actioned', `${label}: ${said.note}`);
      });
    };
    switch (decision) {
      case 'dismiss': {
        const note = await ask({
          title: t.admDismiss,
          message: t.admDismissHint,
          confirmLabel: t.admDismiss,
          noteLabel: t.admActionNote,
        });
        if (note !== null) await run(id, () => setReport(kind, id, 'dismissed', note));
        break;
      }
      case 'handled': {
        // The account is already suspended, only the report is still open. A second suspension would fail.
        if (halfDone.current.get(id)?.decision === 'suspend') return decide(report, 'suspend');
        // After a half-done warning this branch is used as normal: it asks for its own note and
        // closes the report without warning again.
        const note = await ask({
          title: t.admMarkActioned,
          confirmLabel: t.admMarkActioned,
          noteLabel: t.admActionNote,
          noteRequired: true,
          noteMultiline: true,
        });
        if (note !== null) await run(id, () => setReport(kind, id, 'actioned', note));
        break;
      }
      case 'warn':
        // The one note serves twice: warnUser receives it as the message, and setReport stores it
        // behind the label.
        return judge(
          t.admWarn,
          { message: about(report.target_name, t.admWarnHint), noteLabel: t.admWarnMessage, noteMultiline: true },
          warnUser,
        );
      case 'suspend':
        return judge(
          t.admSuspend,
          {
            message: about(report.target_name, t.admSuspendHint),
            danger: true,
            noteLabel: t.admSuspendReason,
            noteMultiline: true,
          },
          banUser,
        );
      case 'remove': {
        const note = await ask({
          title: t.admRemoveChannel,
          message: about(report.channel_name, t.admRemoveChannelHint),
          confirmLabel: t.admRemoveChannel,
          danger: true,
          noteLabel: t.admRemoveReason,
          noteRequired: true,
        });
        if (note === null || !channel) return;
        await run(id, async () => {
          await checkIsOpen(report);
          await removeChannel(channel, note);
        });
      }
    }
  };

  return (
    <AdminShell title={t.admReports} onRefresh={pages.load}>
      {confirmWindow}
      <Chips
        label={t.admReports}
        value={filter}
        onChange={setFilter}
        options={[
          { key: 'open', label: t.admReportFilterOpen },
          { key: 'actioned', label: t.admReportFilterActioned },
          { key: 'dismissed', label: t.admReportFilterDismissed },
          { key: 'all', label: t.admReportFilterAll },
        ]}
      />
      <Muted>{t.admReportE2E}</Muted>
      <PagedList pages={pages}>
        {(report) => (
          <ReportCard
            key={`${report.kind}-${report.id}`}
            report={report}
            accent={report.status === 'open' && colors.gold}
            busy={busy.has(report.id)}
            onDecide={(decision) => decide(report, decision)}
          />
        )}
      </PagedList>
    </AdminShell>
  );
}
