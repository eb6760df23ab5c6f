import { menuKey } from '@/foundation/ui/sheets';
import { dropClick } from '@/messages/dropClick';

/** For what opens a menu when a finger rests on it, or the mouse's other button is pressed. */
export const holding = (openMenu: () => void) => ({
  onLongPress: () => {
    dropClick();
    openMenu();
  },
  ...menuKey(openMenu),
});
