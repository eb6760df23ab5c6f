export { type GridGroup, type GridItem, GridSheet, type GridSheetProps } from './GridSheet';
export { Sheet, type SheetOption, type SheetProps } from './Sheet';
export { SheetWindow, type SheetWindowProps } from './SheetWindow';
