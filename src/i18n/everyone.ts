/**
 * The word for everyone in a group in each language. A mention of everyone is marked in any of them, because the sender
 * may use another language than the reader.
 */
export const EVERYONE_WORDS: readonly string[] = [
  'everyone',
  'tous',
  'alle',
  'todos',
  'tutti',
  'iedereen',
  'wszyscy',
  'herkes',
  'wote',
  'semua orang',
  'mọi người',
  'все',
  'усі',
  'الجميع',
  'सभी',
  '所有人',
  '全員',
  '모두',
];
