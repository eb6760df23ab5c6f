// The only two ways for outside text into SQL.

function whole(text: string) {
  // Postgres would take what stands before a zero for the whole text.
  if (!text.includes('\0')) return text;
  throw Object.assign(new Error('invalid byte sequence for encoding "UTF8": 0x00'), { code: '22021' });
}

/** A value. Postgres gives it the type that its place asks for. */
export const quoted = (text: string) => `'${whole(text).replaceAll("'", "''")}'`;

/** The name of a table, column or function. */
export const quotedName = (text: string) => `"${whole(text).replaceAll('"', '""')}"`;
