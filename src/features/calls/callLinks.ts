import { appLink } from '@/foundation/links/links';

/** The link contains the call's encryption key, which never reaches the backend. */
export const callLinkUrl = (code: string, key?: string | null): string => appLink(`l/${code}`, key);
