import { dropClick } from './dropClick';
import { contextMenuHandler } from './sheets';

/** Handlers for an element that opens a menu on a long press or a right click. */
export const menuHandlers = (openMenu: () => void) => ({
  onLongPress: () => {
    dropClick();
    openMenu();
  },
  ...contextMenuHandler(openMenu),
});
