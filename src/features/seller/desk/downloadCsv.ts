import type { Cell } from './csvText';

/** Does nothing on phones: only the desk exports files, and it is made for computers. */
export function downloadCsv(_name: string, _rows: readonly (readonly Cell[])[]): void {}
