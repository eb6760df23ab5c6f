/** A finger needs no sign of the menu: it rests on the message. */
export const MenuSign = () => null;
