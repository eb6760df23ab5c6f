/** The business profile that makes a person a shop, and the one way to change it. */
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
  /** As the seller words them; the ones that tell whether the shop is open are in `auto`. */
  hours?: string;
  email?: string;
  website?: string;
  /** In the directory. Absent: no. */
  listed?: boolean;
  /** Customers write without a sound. Absent: no. */
  quiet?: boolean;
  /** Shared links show a public page. Absent: yes. */
  web?: boolean;
  /** Only the backend sets it. */
  since?: IsoTime;
  auto?: AutoReplyConfig;
}

/** How many products there are comes with it and is not stored. */
type BusinessInfo = BusinessProfile & { products?: number };

const LONGEST_TEXT = 300;

/** The public data of a person's shop; null if they have none. */
export const businessInfo = async (person: string): Promise<BusinessInfo | null> => {
  const info = await callProcedure<BusinessInfo | null>('business_info', { person });
  return info?.on ? info : null;
};

/** The user's own, also while it is switched off. Rejects without an answer: nobody may take that for a person without a shop. */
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
 * Changes only the given fields; an empty text or `undefined` removes one. The column is written whole, so what is stored is
 * read first, and one change waits for the other.
 */
export function editBusiness(uid: string, changes: BusinessProfile): Promise<void> {
  const done = last.then(() => edit(uid, changes));
  last = done.catch(() => {});
  return done;
}
