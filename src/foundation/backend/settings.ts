/**
 * The deployment's settings. Environment variables set them when the app is bundled. The bundler replaces exactly
 * these `process.env` expressions, so they must be written out in full.
 */
import { deployment } from './deployment';

export const SUPABASE_URL: string = process.env.EXPO_PUBLIC_SUPABASE_URL ?? deployment.backendUrl;
/** The publishable key. It identifies the project and grants no access by itself. */
export const SUPABASE_KEY: string = process.env.EXPO_PUBLIC_SUPABASE_KEY ?? 'sb_publishable_ruzuvavi_local';

/** The public web site that shared links open, without a trailing slash. */
export const SITE: string = process.env.EXPO_PUBLIC_SITE ?? deployment.site;
/** Host name that users open on a computer to link it. */
export const WEB_ADDRESS: string = process.env.EXPO_PUBLIC_WEB_ADDRESS ?? deployment.webAddress;

/** The auth service identifies accounts by an email address: the phone number at this domain. */
export const ACCOUNT_MAIL_DOMAIN: string = process.env.EXPO_PUBLIC_ACCOUNT_MAIL_DOMAIN ?? 'phone.ruzuvavi.app';
export const SUPPORT_EMAIL: string = process.env.EXPO_PUBLIC_SUPPORT_EMAIL ?? 'support@ruzuvavi.app';

/** The sign-in code that test mode accepts. If empty, test mode is off. */
export const TEST_CODE: string = process.env.EXPO_PUBLIC_TEST_CODE ?? deployment.testCode;

/** The service that transcribes and translates calls. The backend holds its API key. */
export const INTERPRETER_URL: string = process.env.EXPO_PUBLIC_INTERPRETER_URL ?? 'https://api.openai.com';

/** The app's project at the push service (expo.dev). Without it, phones get no notifications. */
export const PUSH_PROJECT: string = process.env.EXPO_PUBLIC_PUSH_PROJECT ?? '';

export const MAP_HOST: string = process.env.EXPO_PUBLIC_MAP_HOST ?? 'www.google.com';

/**
 * Hosts that GIFs may come from: an exact name, "name#." for a first label with or without digits after it, or "*."
 * for a domain and its subdomains.
 */
export const GIF_HOSTS: readonly string[] = (
  process.env.EXPO_PUBLIC_GIF_HOSTS ?? 'media#.giphy.com,i.giphy.com,media#.tenor.com,*.klipy.com'
).split(',');

/** The operator's details for the legal documents, which show an empty one as still to be completed. */
export const OPERATOR = {
  company: process.env.EXPO_PUBLIC_COMPANY ?? '',
  address: process.env.EXPO_PUBLIC_COMPANY_ADDRESS ?? '',
  /** The place of jurisdiction. */
  court: process.env.EXPO_PUBLIC_COURT ?? '',
  /** How long the data of chats with shops is kept, in English and French: "2 years|2 ans". */
  keepsMarket: process.env.EXPO_PUBLIC_KEEPS_MARKET ?? '',
  /** How long the law requires payment records to be kept. */
  keepsPayments: process.env.EXPO_PUBLIC_KEEPS_PAYMENTS ?? '',
};
