/** Shops as customers see them: the directory, profiles and reviews. */
import { callProcedure } from '@/foundation/backend/procedure';
import { cutText } from '@/foundation/text/cutText';
import type { IsoTime } from '@/messaging/types';
import type { PlanName } from './sellerPlan';

export interface ShopListing {
  /** User id of the owner. */
  id: string;
  name: string;
  avatar_path: string | null;
  description: string | null;
  category: string;
  plan: PlanName;
  products: number;
  /** Null without reviews. */
  rating: number | null;
  quarter: string | null;
  city: string | null;
  address: string | null;
}

export interface ShopProfile extends Omit<ShopListing, 'products' | 'category'> {
  category: string | null;
  since: IsoTime | null;
  reviews: number;
  itemsSold: number;
  hours: string | null;
  website: string | null;
  /** Id of the order for which this user can write a review now; null if there is none. */
  canReview: string | null;
}

export interface ShopReview {
  name: string;
  avatar_path: string | null;
  created_at: IsoTime;
  stars: number;
  comment: string;
}

export const REVIEWS_AT_A_TIME = 20;
export const LONGEST_REVIEW = 500;

/** Null when the shop does not exist or is switched off. */
export const shopProfile = (shop_id: string) => callProcedure<ShopProfile | null>('shop_profile', { shop_id });

export const shopReviews = async (shop_id: string, off = 0, lim = REVIEWS_AT_A_TIME): Promise<ShopReview[]> =>
  (await callProcedure<ShopReview[] | null>('shop_reviews_list', { shop_id, lim, off })) ?? [];

export const addReview = (oid: string, rating: number, text: string) =>
  callProcedure('review_add', { oid, rating, txt: cutText(text.trim(), LONGEST_REVIEW) });

export const SHOPS_AT_A_TIME = 30;

interface ShopsWanted {
  /** All categories by default. */
  category?: string;
  query?: string;
  /** Names of categories in the user's language, which the query may contain. */
  names?: Record<string, string>;
  lim?: number;
  off?: number;
}

export const shopsList = async (wanted: ShopsWanted): Promise<ShopListing[]> => {
  const { category = '', query = '', names = {}, lim = SHOPS_AT_A_TIME, off = 0 } = wanted;
  const found = await callProcedure<ShopListing[] | null>('shops_list', {
    cat: category,
    q: query.trim(),
    lim,
    off,
    names,
  });
  return found ?? [];
};
