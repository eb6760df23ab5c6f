/** What people report to the service's team. One sheet for the whole app asks for the reason; any screen opens it. */

import { createStore } from '@/foundation/stores/store';
import type { IconName } from '@/foundation/ui/icons/Icon';
import type { Dictionary } from '@/i18n/en';
import type { ReportCategory } from '@/messaging/chatService';
import type { IsoTime } from '@/messaging/types';

/** A reported message as the support team sees it. */
export interface ReportEvidenceLine {
  t: string;
  /** The reporter sent it. */
  me: boolean;
  at: IsoTime;
}

export interface Report {
  title: string;
  /** The person; null for a group. */
  target: string | null;
  /** The chat from which the report comes, if it comes from one. */
  conv: string | null;
  /** Offers to block the person too. */
  canBlock: boolean;
  /** The reported message. */
  single?: ReportEvidenceLine;
  /** The last messages of the chat. Asked for only when they are sent. */
  recent?: () => ReportEvidenceLine[];
  onSent?: (blocked: boolean) => void;
}

/** `count` tells the openings apart: each is a new report. */
export const openReport = createStore<{ about: Report; count: number } | null>(null);
let count = 0;

export function report(about: Report): void {
  count += 1;
  openReport.set({ about, count });
}

export const REASONS: readonly { category: ReportCategory; icon: IconName }[] = [
  { category: 'spam', icon: 'megaphone' },
  { category: 'scam', icon: 'alert' },
  { category: 'harassment', icon: 'block' },
  { category: 'inappropriate', icon: 'flag' },
  { category: 'fake', icon: 'user' },
  { category: 'other', icon: 'more' },
];

/** `category` may be one of a newer version. */
export function reasonLabel(category: string, t: Dictionary): string {
  switch (category) {
    case 'spam':
      return t.rpSpam;
    case 'scam':
      return t.rpScam;
    case 'harassment':
      return t.rpHarass;
    case 'inappropriate':
      return t.rpInapp;
    case 'fake':
      return t.rpFake;
    default:
      return t.rpOther;
  }
}
