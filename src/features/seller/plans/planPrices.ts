import type { PlanTerm, SellerPlan } from '@/features/shop';

export const PLAN_TERMS = [
  { id: 'monthly', months: 1, label: 'planTermMonthly' },
  { id: 'quarterly', months: 3, label: 'planTermQuarterly' },
  { id: 'semiannual', months: 6, label: 'planTermSemiannual' },
  { id: 'yearly', months: 12, label: 'planTermYearly' },
] as const satisfies { id: PlanTerm; months: number; label: string }[];

type Prices = Partial<Pick<SellerPlan['pro'], PlanTerm>>;

/** How many percent cheaper a term is than paying monthly. */
export function termSaving(prices: Prices, { id, months }: { id: PlanTerm; months: number }): number {
  const byMonth = (prices.monthly ?? 0) * months;
  if (byMonth <= 0 || months === 1) return 0;
  return Math.max(0, Math.round(100 * (1 - (prices[id] ?? 0) / byMonth)));
}
