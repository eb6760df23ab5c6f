import { type Href, router } from 'expo-router';
import { money } from '@/foundation/text/money';
import { colors } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { toMs } from '@/i18n/times';
import { AdminShell, Badge, Body, Card, forTeam, fullWhen, Gap, Line, Muted, PagedList, usePages } from './kit';
import { type AuditEntry, auditList } from './service';

const PAGE = 50;

const GRAVE = new Set(['user_ban', 'admin_revoke', 'payout_refund', 'channel_remove']);

/** The action's label. Actions from a newer version show their key. */
const actionText = (action: string, t: Dictionary): string =>
  new Map([
    ['user_search', t.admActionUserSearch],
    ['user_view', t.admActionUserView],
    ['user_ban', t.admActionUserBan],
    ['user_unban', t.admActionUserUnban],
    ['user_warn', t.admActionUserWarn],
    ['admin_grant', t.admActionAdminGrant],
    ['admin_revoke', t.admActionAdminRevoke],
    ['report_dismissed', t.admActionReportDismissed],
    ['report_actioned', t.admActionReportActioned],
    ['report_open', t.admActionReportOpen],
    ['payout_done', t.admActionPayoutDone],
    ['payout_refund', t.admActionPayoutRefund],
    ['channel_verify', t.admActionChannelVerify],
    ['channel_unverify', t.admActionChannelUnverify],
    ['channel_remove', t.admActionChannelRemove],
    ['announce', t.admActionAnnounce],
    ['announcement_on', t.admActionAnnouncementOn],
    ['announcement_off', t.admActionAnnouncementOff],
    ['admin_hand_over', t.admSuperBadge],
    ['dispute_release', t.adminRelease],
    ['dispute_refund', t.adminRefund],
    ['referral_paid', t.admRefPay],
    ['referral_void', t.admRefVoid],
    ['referral_count', t.admRefCount],
    ['badge_grant', t.admBdgGive],
    ['badge_revoke', t.admBdgRemove],
    ['badge_rules', t.admBdgRules],
    ['badge_check', t.admBdgEval],
    ['market_chat', t.marketChatLabel],
    ['support_key', t.admDisputeKey],
    ['official_me', t.admOffTest],
    ['official_all', t.admOffAll],
  ]).get(action) ?? action;

function detailLine(details: AuditEntry['details'], t: Dictionary, lang: string): string {
  const { amount, test, ...texts } = details ?? {};
  const parts = ['q', 'reason', 'note', 'message', 'title', 'name']
    .map((key) => texts[key])
    .filter((text) => typeof text === 'string' && text);
  if (typeof amount === 'number') parts.push(`${money(amount, lang)}${test ? ` (${t.admTest})` : ''}`);
  return parts.join(' · ');
}

function placeOf({ target_kind: kind, target_id: id }: AuditEntry): Href | undefined {
  if (!id) return undefined;
  switch (kind) {
    case 'user':
      return { pathname: '/admin/user', params: { id } };
    case 'payment':
      return '/admin/payments?filter=all';
    case 'report':
      return '/admin/reports';
    case 'announcement':
      return '/admin/announcements';
    case 'channel':
      return '/admin/channels';
    default:
      return undefined;
  }
}

export const AdminAudit = forTeam((t) => t.admAudit, Journal);

const TYPING_MS = 60_000;

/** The console searches at each pause while somebody types a name. The journal shows only the last of these searches. */
function isNoTyping(entry: AuditEntry, at: number, entries: readonly AuditEntry[]): boolean {
  const next = entries[at - 1];
  const [q, longer] = [entry.details?.q, next?.details?.q];
  return !(
    next?.action === 'user_search' &&
    entry.action === 'user_search' &&
    next.admin_name === entry.admin_name &&
    typeof q === 'string' &&
    typeof longer === 'string' &&
    longer.startsWith(q) &&
    toMs(next.created_at) - toMs(entry.created_at) < TYPING_MS
  );
}

function Journal() {
  const { t } = useI18n();
  const pages = usePages(auditList, PAGE);
  const shown = { ...pages, rows: pages.rows?.filter(isNoTyping) };
  return (
    <AdminShell title={t.admAudit} onRefresh={pages.load}>
      <PagedList pages={shown}>{(entry) => <Entry key={entry.id} entry={entry} />}</PagedList>
    </AdminShell>
  );
}

function Entry({ entry }: { entry: AuditEntry }) {
  const { t, lang } = useI18n();
  const isGrave = GRAVE.has(entry.action);
  const details = detailLine(entry.details, t, lang);
  const place = placeOf(entry);
  return (
    <Card accent={isGrave && colors.danger} onPress={place ? () => router.push(place) : undefined}>
      <Line>
        <Body bold>{entry.admin_name || '—'}</Body>
        <Badge tone={isGrave ? 'warn' : 'muted'} text={actionText(entry.action, t)} />
        <Gap />
        <Muted>{fullWhen(entry.created_at, lang)}</Muted>
      </Line>
      {!!entry.target_name && <Body>{entry.target_name}</Body>}
      {!!details && <Muted>{details}</Muted>}
      {!entry.target_name && !!entry.target_id && <Muted>{entry.target_id}</Muted>}
    </Card>
  );
}
