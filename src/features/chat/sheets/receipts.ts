import type { Dictionary } from '@/i18n/en';
import { labelled } from '@/i18n/labelled';
import type { MessageInfo } from '@/messaging/types';

const stageOf = ({ read, delivered }: MessageInfo): number => (read ? 0 : delivered ? 1 : 2);

/** Those who have read the message come first, then those who only received it; each part by name. */
export function sortReceipts(rows: readonly MessageInfo[], nameOf: (id: string) => string, lang: string) {
  const { compare } = new Intl.Collator(lang);
  return rows
    .map((row) => ({ row, name: nameOf(row.user_id) }))
    .sort((a, b) => stageOf(a.row) - stageOf(b.row) || compare(a.name, b.name));
}

/** "Read: 12 · Delivered: 3", without the stages in which nobody is. */
export function receiptCounts(rows: readonly MessageInfo[], t: Dictionary, lang: string): string {
  return [t.statusRead, t.statusDelivered, t.statusNotDelivered]
    .map((label, stage) => ({ label, count: rows.filter((row) => stageOf(row) === stage).length }))
    .flatMap(({ label, count }) => (count ? labelled(label, String(count), lang) : []))
    .join(' · ');
}
