/** Formats a table as CSV for spreadsheets. */
export type Cell = string | number | null | undefined;

/**
 * Whether a spreadsheet would run this text as a formula. Customers write names and notes, so that must not happen.
 * Phone numbers and amounts are harmless.
 */
const isFormula = (text: string): boolean =>
  /^[=@\t\r]/.test(text) || (/^[+-]/.test(text) && !/^[+-][\d\s().]*$/.test(text));

export function csvText(rows: readonly (readonly Cell[])[], separator: string): string {
  const cell = (value: Cell) => {
    if (typeof value === 'number') return String(value);
    const text = value && isFormula(value) ? `'${value}` : (value ?? '');
    return /[",;\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  // The byte order mark tells spreadsheets that the file is UTF-8.
  return `\uFEFF${rows.map((row) => row.map(cell).join(separator)).join('\r\n')}\r\n`;
}
