import { stringsFor } from '@/i18n/engine';
import type { MessageInfo } from '@/messaging/types';
import { receiptCounts, sortReceipts } from './receipts';

test('Message info lists who has read the message first, then who received it, by name and with their number', () => {
  const row = (user_id: string, read: boolean, delivered = read): MessageInfo => ({
    user_id,
    read,
    delivered,
    read_at: null,
    delivered_at: null,
  });
  const rows = [row('Zoé', false), row('Bih', true), row('Che', false, true), row('Éric', true), row('Awa', false)];
  const names = sortReceipts(rows, (id) => id, 'fr').map(({ name }) => name);
  expect(names).toEqual(['Bih', 'Éric', 'Che', 'Awa', 'Zoé']);
  expect(receiptCounts(rows, stringsFor('en'), 'en')).toBe('Read: 2 · Delivered: 1 · Not delivered yet: 2');
  expect(receiptCounts(rows.slice(0, 1), stringsFor('en'), 'en')).toBe('Not delivered yet: 1');
});
