import { download } from '@/platform/sharing.web';
import { type Cell, csvText } from './csvText';

/** Spreadsheets expect a semicolon on computers that write decimals with a comma. */
const separator = (): string => ((1.5).toLocaleString().includes(',') ? ';' : ',');

export function downloadCsv(name: string, rows: readonly (readonly Cell[])[]): void {
  download(new File([csvText(rows, separator())], name, { type: 'text/csv' }));
}
