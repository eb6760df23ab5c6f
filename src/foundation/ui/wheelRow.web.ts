import type { ScrollView } from 'react-native';

export function scrollByWheel(row: ScrollView | null): (() => void) | undefined {
  const node: HTMLElement | undefined = row?.getScrollableNode();
  const turn = (event: WheelEvent) => {
    if (!node || event.deltaX || node.scrollWidth <= node.clientWidth) return;
    // The list around the row must not scroll too. React's own listeners could not prevent that.
    event.preventDefault();
    node.scrollLeft += getComputedStyle(node).direction === 'rtl' ? -event.deltaY : event.deltaY;
  };
  node?.addEventListener('wheel', turn, { passive: false });
  return () => node?.removeEventListener('wheel', turn);
}
