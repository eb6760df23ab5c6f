/** Not needed on phones, where a long press on the message opens the menu. */
export const MenuSign = () => null;
