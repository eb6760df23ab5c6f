export { contextMenuHandler } from './contextMenuHandler';
export { cutRow } from './cutRow';
export { type GridGroup, type GridItem, GridSheet } from './GridSheet';
export { Sheet, type SheetOption, type SheetProps } from './Sheet';
export { SheetWindow } from './SheetWindow';
