/** Opens the menu on a right click and on the menu key of a browser. A long press has already opened it by then. */
export const contextMenuHandler = (openMenu: () => void): object => ({
  onContextMenu: (event: Event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    openMenu();
  },
});
