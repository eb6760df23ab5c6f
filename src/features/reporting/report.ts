/** Opens the report sheet. Any screen can report a person, group or message to the service's team. */

import { createStore } from '@/foundation/stores/store';
import type { IconName } from '@/foundation/ui/icons/Icon';
import type { Dictionary } from '@/i18n/en';
import type { ReportCategory } from '@/messaging/chatService';
import type { IsoTime } from '@/messaging/types';

/** A reported message as the support team sees it. */
export interface ReportEvidenceLine {
  t: string;
  /** True if the reporter sent it. */
  me: boolean;
  at: IsoTime;
}

export interface Report {
  title: string;
  /** ID of the reported person, null for a group. */
  target: string | null;
  /** The chat in which the user reports, if any. */
  conv: string | null;
  /** Offers to block the person as well. */
  canBlock: boolean;
  /** The reported message, when the report is about a single one. */
  single?: ReportEvidenceLine;
  /** Returns the chat's last messages. Called only if the user attaches them. */
  recent?: () => ReportEvidenceLine[];
  onSent?: (blocked: boolean) => void;
}

/** `count` distinguishes two reports about the same subject, so that each opens an empty form. */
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

/** `category` may come from a newer version of the app. */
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
