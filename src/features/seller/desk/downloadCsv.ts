import type { Cell } from './csvText';

/** The desk is for computers: a phone has no use for the file. */
export function downloadCsv(_name: string, _rows: readonly (readonly Cell[])[]): void {}
