/** Keeps a visible row of an open chat where it is on the screen, while rows around it are added and removed. */

export interface RowPlace {
  /** Id of the message in the row. */
  id: string;
  row: Element;
  top: number;
}

export const edgesOf = (element: Element) => element.getBoundingClientRect();

/** `rowOf` returns the element that now shows the message. */
export function createScrollAnchor(rowOf: (id: string) => Element | undefined) {
  let list: HTMLElement | null = null;
  let held: RowPlace | null = null;
  /** The oldest visible row at the last check. */
  let lastSeen: RowPlace | null = null;
  /** Rows were added since the last check, while another screen covered the list. */
  let isBehind = false;

  function restore(): void {
    const row = held && rowOf(held.id);
    const moved = row ? edgesOf(row).top - held!.top : 0;
    held = null;
    // The browser may round positions to whole pixels.
    if (Math.abs(moved) >= 1) list!.scrollBy({ top: moved, behavior: 'instant' });
  }

  return {
    /** Scrolls the row that is held back to its place, once the new rows are in the DOM. */
    restore,

    list(mounted: HTMLElement | null): void {
      list = mounted;
    },

    /** Without a row, the one that is already held stays. */
    hold(row: RowPlace | null): void {
      held = row ?? held;
    },

    /** The user may have scrolled since the render was requested, and that must not be undone. */
    allowScrolling(): void {
      if (held?.row.isConnected) held.top = edgesOf(held.row).top;
    },

    noteSeen(row: RowPlace): void {
      lastSeen = row;
    },

    rowsChanged(keepsPlace: boolean): void {
      isBehind = keepsPlace && (isBehind || list?.clientHeight === 0);
    },

    /** While another screen covers the list it has no height, so it could not keep its place when rows were added. */
    catchUp(): void {
      if (!isBehind || !list?.clientHeight) return;
      isBehind = false;
      held = lastSeen;
      restore();
    },
  };
}
