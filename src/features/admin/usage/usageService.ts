/** Revenue, usage and costs of the service. The backend computes them per day in Cameroon's time zone. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { withTimeout } from '@/foundation/errors';

export interface UsageTotals {
  active: number;
  messages: number;
  calls: number;
  voiceMin: number;
  videoMin: number;
  participantMin: number;
  uploads: number;
  uploadMb: number;
  ai: number;
  sms: number;
}

export interface UsageReport {
  todayRow?: UsageTotals & { activeNow: number };
  month: UsageTotals;
  /** The last 30 days, today last. */
  days: (UsageTotals & { day: string })[];
  alerts: { key: string; today: number; avg7: number }[];
  /** In US dollars. */
  cost: Record<'callMinutes' | 'callData' | 'storage' | 'downloads' | 'ai' | 'sms' | 'total', number>;
  rates: Record<string, number>;
  storage: {
    available: boolean;
    mb: number;
    files: number;
    groups: { group: string; mb: number; files: number; monthFiles: number; monthMb: number }[];
  };
}

const LIMIT_MS = 20_000;
/** The query is slow and has its own time limit. After it the request is aborted and rejects with "timeout". */
export async function adminUsage(limit = LIMIT_MS): Promise<UsageReport> {
  const request = new AbortController();
  try {
    const answer = supabase.rpc('admin_usage').abortSignal(request.signal).throwOnError();
    return (await withTimeout(answer, limit)).data as never;
  } finally {
    request.abort();
  }
}

export interface RevenueReport {
  feesMonth: number;
  feesAll: number;
  pro: number;
  enterprise: number;
}
export const adminRevenue = () => callProcedure<RevenueReport>('admin_revenue');

export interface EngagementReport {
  week: Record<'active' | 'messagers' | 'engaged' | 'calls' | 'statuses' | 'orders', number>;
  before: { active: number };
}
export const adminEngagement = () => callProcedure<EngagementReport>('admin_engagement');
