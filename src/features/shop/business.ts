/** The business profile, which turns a user into a shop. All changes go through `editBusiness`. */
import { callProcedure } from '@/foundation/backend/procedure';
import { cutText } from '@/foundation/text/cutText';
import type { IsoTime } from '@/messaging/types';
import type { Category } from './categories';
import type { AutoReplyConfig } from './openingHours';

export interface BusinessProfile {
  on?: boolean;
  name?: string;
  category?: Category;
  description?: string;
  city?: string;
  quarter?: string;
  address?: string;
  /** Opening hours as free text. The hours that decide whether the shop is open are in `auto`. */
  hours?: string;
  email?: string;
  website?: string;
  /** Listed in the shop directory. Absent means no. */
  listed?: boolean;
  /** Messages from customers arrive without a sound. Absent means no. */
  quiet?: boolean;
  /** Shared links open a public web page. Absent means yes. */
  web?: boolean;
  /** Only the backend sets this field. */
  since?: IsoTime;
  auto?: AutoReplyConfig;
}

/** The backend adds the number of products, which is not part of the stored profile. */
type BusinessInfo = BusinessProfile & { products?: number };

const LONGEST_TEXT = 300;

/** The public data of a person's shop; null if they have none. */
export const businessInfo = async (person: string): Promise<BusinessInfo | null> => {
  const info = await callProcedure<BusinessInfo | null>('business_info', { person });
  return info?.on ? info : null;
};

/**
 * The user's own profile, even while the shop is switched off. Rejects when the request fails, so that callers don't
 * take the user for someone without a shop.
 */
export const readBusiness = async (uid: string): Promise<BusinessInfo> =>
  (await callProcedure<BusinessInfo | null>('business_info', { person: uid })) ?? { on: false };

/** Null removes a field. */
const stored = (value: unknown) =>
  typeof value === 'string' ? cutText(value.trim(), LONGEST_TEXT) || null : (value ?? null);

let last: Promise<unknown> = Promise.resolve();

/**
 * Changes only the given fields, because another device may have changed the rest. An empty text or `undefined` removes
 * a field. Changes are sent one after another, so that the latest one of a field remains.
 */
export function editBusiness(fields: BusinessProfile): Promise<void> {
  const changes = Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, stored(value)]));
  const done = last.then(() => callProcedure('edit_business', { changes }));
  last = done.catch(() => {});
  return done;
}
