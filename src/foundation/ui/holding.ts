import { dropClick } from './dropClick';
import { menuKey } from './sheets';

/** For what opens a menu when a finger rests on it, or the mouse's other button is pressed. */
export const holding = (openMenu: () => void) => ({
  onLongPress: () => {
    dropClick();
    openMenu();
  },
  ...menuKey(openMenu),
});
