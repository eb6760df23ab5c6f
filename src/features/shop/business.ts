/** The business profile, which turns a user into a shop. All changes go through `editBusiness`. */
import { supabase } from '@/foundation/backend/backend';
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

function clean(profile: BusinessInfo): BusinessProfile {
  const { products: _, ...stored } = profile;
  const entries = Object.entries(stored)
    .map(([name, value]) => [name, typeof value === 'string' ? cutText(value.trim(), LONGEST_TEXT) : value] as const)
    .filter(([, value]) => value !== '' && value !== undefined);
  return Object.fromEntries(entries);
}

async function edit(uid: string, changes: BusinessProfile): Promise<void> {
  const business = clean({ ...(await readBusiness(uid)), ...changes });
  const { data } = await supabase.from('profiles').update({ business }).eq('id', uid).select('id').throwOnError();
  if (!data.length) throw new Error('business profile not stored');
}

let last: Promise<unknown> = Promise.resolve();

/**
 * Changes only the given fields. An empty text or `undefined` removes a field. The database column can only be written
 * as a whole, so each change first loads the stored profile, and changes run one after another.
 */
export function editBusiness(uid: string, changes: BusinessProfile): Promise<void> {
  const done = last.then(() => edit(uid, changes));
  last = done.catch(() => {});
  return done;
}
