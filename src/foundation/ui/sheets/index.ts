export { cutRow } from './cutRow';
export { type GridGroup, type GridItem, GridSheet } from './GridSheet';
export { menuKey } from './menuKey';
export { Sheet, type SheetOption, type SheetProps } from './Sheet';
export { SheetWindow } from './SheetWindow';
