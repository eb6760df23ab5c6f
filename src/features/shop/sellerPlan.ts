/** A seller's plan with its limits and prices, and the shop's sales figures. */
import { callProcedure } from '@/foundation/backend/procedure';
import type { IsoTime } from '@/messaging/types';

export type PlanName = 'free' | 'pro' | 'enterprise';
export type PlanTerm = 'monthly' | 'quarterly' | 'semiannual' | 'yearly';

interface PlanTerms {
  productLimit: number;
  /** Fee on protected sales, in basis points. */
  feeBps: number;
}

export interface SellerPlan extends PlanTerms {
  plan: PlanName;
  expiresAt: IsoTime | null;
  products: number;
  commission: boolean;
  free: PlanTerms;
  /** The paid plan, with the price of each term in whole FCFA. */
  pro: PlanTerms & Record<PlanTerm, number>;
  /** Test mode: subscriptions are not charged. */
  testMode: boolean;
  contact: string;
}

/** Figures of the shop for the last 30 days. */
export interface ShopStats {
  orders: number;
  delivered: number;
  sales: number;
  top: { name: string; qty: number }[];
}

export const myPlan = () => callProcedure<SellerPlan | null>('my_plan');
/** Rejects with "not on sale" while plans can't be bought. */
export const planSubscribe = (which_term: PlanTerm) => callProcedure<SellerPlan>('plan_subscribe', { which_term });
/** Null on the free plan. */
export const myShopStats = () => callProcedure<ShopStats | null>('my_shop_stats');
