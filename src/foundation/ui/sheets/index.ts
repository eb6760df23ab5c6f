export { cutRow } from './cutRow';
export { type GridGroup, type GridItem, GridSheet, type GridSheetProps } from './GridSheet';
export { menuKey } from './menuKey';
export { Sheet, type SheetOption, type SheetProps } from './Sheet';
export { SheetWindow, type SheetWindowProps } from './SheetWindow';
