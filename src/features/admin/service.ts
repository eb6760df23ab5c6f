/**
 * Procedures of the admin console. The backend checks the caller's role on every call. Errors are thrown unchanged;
 * `errorText` turns them into a text for the screen.
 */

import type { OfficialCard } from '@/bubbles/contents';
import type { ReportEvidenceLine } from '@/features/reporting';
import { callProcedure } from '@/foundation/backend/procedure';
import { toMs } from '@/i18n/times';
import type { IsoTime } from '@/messaging/types';

/** `isAdmin` and `isSuperAdmin` are also false when the request fails. */
export const isAdmin = (): Promise<boolean> => callProcedure('is_app_admin').catch(() => false);
export const isSuperAdmin = (): Promise<boolean> => callProcedure('admin_is_super').catch(() => false);
/** Resolves to false when the code is wrong, and to null when it is right but an admin already exists. */
export const claimAdmin = (code: string): Promise<boolean | null> => callProcedure('claim_admin', { code });

export interface AdminStats {
  openReports: number;
  openDisputes: number;
  manualPayouts: number;
  /** Payments in tontines that wait for a suspended receiver. */
  undecidedDues: number;
  users: number;
  usersToday: number;
  users7d: number;
  active24h: number;
  messagesToday: number;
  callsToday: number;
  paymentsToday: number;
  paymentsVolumeToday: number;
  channels: number;
  banned: number;
  /** "live" for real payments. Any other value means test mode. */
  paymentsMode: string;
}
/** Backends of other versions may return only some of the fields. */
export const adminStats = () => callProcedure<Partial<AdminStats>>('admin_stats');

export interface AdminPersonRow {
  id: string;
  name: string;
  username: string | null;
  phone: string;
  created_at: IsoTime;
  last_seen_at: IsoTime | null;
  is_admin: boolean;
  banned_at: IsoTime | null;
}
export const searchUsers = (q: string, lim = 30) => callProcedure<AdminPersonRow[]>('admin_users_search', { q, lim });

export interface AdminPerson {
  id: string;
  name: string;
  avatarPath: string | null;
  phone: string;
  username: string | null;
  about: string;
  createdAt: IsoTime;
  lastSeenAt: IsoTime | null;
  isAdmin: boolean;
  business: boolean;
  bannedAt: IsoTime | null;
  bannedReason: string | null;
  chats: number;
  messages30d: number;
  groupsOwned: number;
  channelsOwned: number;
  payments: number;
  reportsAgainst: number;
  reportsMade: number;
  warnings: number;
  blockedBy: number;
}
export const getUser = (target: string) => callProcedure<AdminPerson>('admin_user', { target });
export const warnUser = (target: string, message: string) => callProcedure('admin_warn_user', { target, message });
export const banUser = (target: string, reason: string) => callProcedure('admin_ban_user', { target, reason });
export const unbanUser = (target: string, note: string) => callProcedure('admin_unban_user', { target, note });
export const grantAdmin = (target: string) => callProcedure('admin_grant', { target });
export const revokeAdmin = (target: string) => callProcedure('admin_revoke', { target });
/** Makes another admin the super admin in place of the caller. */
export const handOver = (target: string) => callProcedure('admin_hand_over', { target });

interface AdminTeamRow {
  user_id: string;
  name: string;
  super: boolean;
  created_at: IsoTime;
}
export const adminList = () => callProcedure<AdminTeamRow[]>('admin_list');

/** Pages are newest first. `before` is the last row's `created_at`, passed back unchanged. */
export type Before = IsoTime | null;

export type ReportStatus = 'open' | 'actioned' | 'dismissed';
export interface ReportRow {
  kind: 'user' | 'channel';
  id: string;
  status: ReportStatus;
  created_at: IsoTime;
  /** The reported person, or the owner of the reported channel. */
  target_user: string | null;
  target_name: string | null;
  target_banned: boolean;
  target_is_admin: boolean;
  channel_id: string | null;
  channel_name: string | null;
  reporter_name: string | null;
  conversation_id: string | null;
  conversation_title: string | null;
  reason: string;
  post_body: string | null;
  admin_note: string;
  handled_by_name: string | null;
}
export const reports = (want_status: ReportStatus | 'all', before: Before = null, lim = 30) =>
  callProcedure<ReportRow[]>('admin_reports', { want_status, before, lim });
/** Whether the report is still open. Another admin may have closed it since the list was loaded. */
export async function isReportOpen({ id, created_at }: ReportRow): Promise<boolean> {
  const justAfter = new Date(toMs(created_at) + 1).toISOString();
  return (await reports('open', justAfter)).some((row) => row.id === id);
}

export interface ReportDetail {
  category: string;
  evidence: ReportEvidenceLine[] | null;
  /** Paths in the storage bucket "report-evidence". */
  attachments: string[] | null;
}
export const reportDetail = (p_id: string) =>
  callProcedure<ReportDetail | null>('admin_report_detail', { p_kind: 'user', p_id });
export const setReport = (kind: ReportRow['kind'], rid: string, new_status: ReportStatus, note = '') =>
  callProcedure('admin_report_set', { kind, rid, new_status, note });

export interface AdminChannelRow {
  id: string;
  name: string;
  description: string;
  photo_path: string | null;
  verified: boolean;
  open_reports: number;
  followers: number;
  posts: number;
  country: string;
  created_at: IsoTime;
  owner: string;
  owner_name: string | null;
  owner_banned: boolean;
}
export const channels = (q = '', before: Before = null, lim = 30) =>
  callProcedure<AdminChannelRow[]>('admin_channels', { q, before, lim });
export const verifyChannel = (ch: string, on_off: boolean) => callProcedure('admin_channel_verify', { ch, on_off });
export const removeChannel = (ch: string, note: string) => callProcedure('admin_channel_remove', { ch, note });

export interface AnnouncementRow {
  id: string;
  title: string;
  body: string;
  active: boolean;
  created_at: IsoTime;
  created_by_name: string | null;
}
export const announcements = () => callProcedure<AnnouncementRow[]>('admin_announcements');
export const announce = (title: string, body: string) => callProcedure('admin_announce', { title, body });
export const setAnnouncementActive = (aid: string, on_off: boolean) =>
  callProcedure('admin_announcement_active', { aid, on_off });

export type Audience = 'me' | 'all';
export interface OfficialPostRow {
  id: string;
  body: OfficialCard;
  audience: Audience;
  sent: number;
  created_at: IsoTime;
  admin_name: string | null;
}
/** Resolves to the number of recipients. */
export const officialSend = (card: OfficialCard, audience: Audience) =>
  callProcedure('admin_official_send', { card, audience });
export const officialPosts = () => callProcedure<OfficialPostRow[]>('admin_official_list');

export interface AuditEntry {
  id: string;
  admin_name: string;
  action: string;
  target_kind: string | null;
  target_id: string | null;
  target_name: string;
  details: Record<string, unknown> | null;
  created_at: IsoTime;
}
export const auditList = (before: Before = null, lim = 50) =>
  callProcedure<AuditEntry[]>('admin_audit_list', { before, lim });
