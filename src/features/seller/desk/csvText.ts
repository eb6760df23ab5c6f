/** A table as spreadsheets read it. */
export type Cell = string | number | null | undefined;

/** Customers write names and notes: none of them may run as a formula. A phone number or an amount can't. */
const isFormula = (text: string): boolean =>
  /^[=@\t\r]/.test(text) || (/^[+-]/.test(text) && !/^[+-][\d\s().]*$/.test(text));

export function csvText(rows: readonly (readonly Cell[])[], separator: string): string {
  const cell = (value: Cell) => {
    if (typeof value === 'number') return String(value);
    const text = value && isFormula(value) ? `'${value}` : (value ?? '');
    return /[",;\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  // The mark at the beginning says that letters beyond ASCII are in UTF-8.
  return `\uFEFF${rows.map((row) => row.map(cell).join(separator)).join('\r\n')}\r\n`;
}
