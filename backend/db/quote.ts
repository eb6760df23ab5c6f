// Untrusted text must pass through one of these two functions before it becomes part of SQL.

function rejectNullCharacters(text: string) {
  // Postgres would cut the text off at a null character.
  if (!text.includes('\0')) return text;
  throw Object.assign(new Error('invalid byte sequence for encoding "UTF8": 0x00'), { code: '22021' });
}

/** Quotes a value. Postgres derives its type from the context. */
export const quoted = (text: string) => `'${rejectNullCharacters(text).replaceAll("'", "''")}'`;

/** Quotes the name of a table, column or function. */
export const quotedName = (text: string) => `"${rejectNullCharacters(text).replaceAll('"', '""')}"`;
