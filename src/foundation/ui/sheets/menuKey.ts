/** In a browser the right mouse button and the menu key ask for the menu too; a held finger was heard already. */
export const menuKey = (openMenu: () => void): object => ({
  onContextMenu: (event: Event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    openMenu();
  },
});
