/**
 * The deployment's settings. Each can be given as an environment value when the app is bundled. The bundler puts the
 * values in place of these very expressions, so they must stand here in full.
 */
import { deployment } from './deployment';

export const SUPABASE_URL: string = process.env.EXPO_PUBLIC_SUPABASE_URL ?? deployment.backendUrl;
/** The publishable key: it names the project and opens nothing by itself. */
export const SUPABASE_KEY: string = process.env.EXPO_PUBLIC_SUPABASE_KEY ?? 'sb_publishable_ruzuvavi_local';

/** The public web site that shared links lead to, without a slash at the end. */
export const SITE: string = process.env.EXPO_PUBLIC_SITE ?? 'https://ruzuvavi.app';
/** Host name that a computer opens to be linked. */
export const WEB_ADDRESS: string = process.env.EXPO_PUBLIC_WEB_ADDRESS ?? deployment.webAddress;

/** Accounts are known to the auth service by an address made from the phone number and this domain. */
export const ACCOUNT_MAIL_DOMAIN: string = process.env.EXPO_PUBLIC_ACCOUNT_MAIL_DOMAIN ?? 'phone.ruzuvavi.app';
export const SUPPORT_EMAIL: string = process.env.EXPO_PUBLIC_SUPPORT_EMAIL ?? 'support@ruzuvavi.app';

/** The sign-in code that test mode accepts; empty: there is no test mode. */
export const TEST_CODE: string = process.env.EXPO_PUBLIC_TEST_CODE ?? deployment.testCode;

/** The service that turns what is said in a call into text of other languages. The backend has the key to it. */
export const INTERPRETER_URL: string = process.env.EXPO_PUBLIC_INTERPRETER_URL ?? 'https://api.openai.com';

/** The app's project at the push service (expo.dev), which carries notifications to phones; without it there are none. */
export const PUSH_PROJECT: string = process.env.EXPO_PUBLIC_PUSH_PROJECT ?? '';

export const MAP_HOST: string = process.env.EXPO_PUBLIC_MAP_HOST ?? 'www.google.com';

/**
 * Hosts that GIFs may come from: an exact name; "name#." for that first label with or without digits behind it; "*." for
 * a domain and all below it.
 */
export const GIF_HOSTS: readonly string[] = (
  process.env.EXPO_PUBLIC_GIF_HOSTS ?? 'media#.giphy.com,i.giphy.com,media#.tenor.com,*.klipy.com'
).split(',');

/** What the legal documents say of whoever runs this deployment. An empty detail shows there as still to be completed. */
export const OPERATOR = {
  company: process.env.EXPO_PUBLIC_COMPANY ?? '',
  address: process.env.EXPO_PUBLIC_COMPANY_ADDRESS ?? '',
  /** The place whose courts decide. */
  court: process.env.EXPO_PUBLIC_COURT ?? '',
  /** How long the data of chats with shops is kept, in English and French: "2 years|2 ans". */
  keepsMarket: process.env.EXPO_PUBLIC_KEEPS_MARKET ?? '',
  /** How long the law wants payment records kept. */
  keepsPayments: process.env.EXPO_PUBLIC_KEEPS_PAYMENTS ?? '',
};
