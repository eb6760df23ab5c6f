/**
 * Decides which rows of an open chat are in the DOM: those near the viewport. Rows are added a few at a time as they
 * come near, and removed by the group when they are far away, because each mounted row costs the browser time in every
 * frame.
 */
import type { FlatList } from 'react-native';
import type { Message } from '@/messaging/types';
import { createRowGrouper, type RowGroup } from './rowGroups';
import { createScrollAnchor, edgesOf, type RowPlace } from './scrollAnchor';

export type ListHandle = Pick<FlatList<Message>, 'scrollToIndex' | 'scrollToOffset'>;

/** Rows rendered at first, enough to fill a window. */
const AT_FIRST = 14;
/** In points: the height of header and composer together, of a row with one line, and of each further line. */
const [BARS, LOWEST, LINE] = [110, 36, 22];
/** In viewport heights: the distance up to which rows are added, and the distance beyond which they are removed. */
const AHEAD = 1.5;
const FAR = 3;
/** Each render costs about one extra row, so rows are added in batches of at least this size. */
const MIN_BATCH_ROWS = 5;
/** Estimated height of a row that was never rendered. */
const ESTIMATED_ROW_HEIGHT = 64;
/** A jump scrolls smoothly if it needs at most this many new rows. Longer jumps are instant. */
const MAX_SMOOTH_ROWS = 60;
const REST_MS = 150;
/**
 * Distance to the oldest message, in points, at which older ones are loaded. A failed attempt is repeated after a
 * while.
 */
const END = 2500;
const ASK_AGAIN_MS = 3000;
/** Extra height above the rows, so that adding a row doesn't move the others. */
const EXTRA_HEIGHT = 1000;
/** The scroll distance, in points, after which the list checks its rows again. It also checks when scrolling ends. */
const CHECK_DISTANCE = 100;
/** Fraction of a row that must be visible for the row to count as seen. */
const SEEN = 0.2;

interface RowWindowEvents {
  /** The set of rows has changed, so the list must render. */
  draw(): void;
  /** Receives the distance from the newest end of the list. */
  moved(offset: number): void;
  /** Receives the visible rows. */
  see(seen: { viewableItems: { item: Message; key: string }[] }): void;
  oldestNear(): void;
}

/** The rows from index `from`, the newest one, up to `to`, which is not included. */
type RowRange = Pick<RowGroup, 'from' | 'to'>;

/** A group in the DOM. The element contains its rows, oldest first. */
type MountedGroup = RowGroup & { element: Element };

type HeightOf = (group: RowGroup) => number;

/**
 * Number of newest rows to render when a chat opens: as few as fill the window if every row has its smallest height.
 */
function firstRows(messages: readonly Message[]): number {
  const lettersInLine = Math.min(innerWidth / 10, 80);
  let count = 0;
  for (let left = innerHeight - BARS; left > 0 && count < Math.min(AT_FIRST, messages.length); count++) {
    const { kind, body } = messages[count]!;
    left -= LOWEST + (kind === 'text' ? LINE * Math.floor(body.length / lettersInLine) : 0);
  }
  return Math.max(count, Math.min(1, messages.length));
}

const groupAt = (groups: readonly RowGroup[], index: number) =>
  groups.find((group) => group.to > index) ?? groups.at(-1)!;

/** The groups in the range, newest first. The oldest one ends where the range ends. */
const groupsIn = (groups: readonly RowGroup[], { from, to }: RowRange): RowGroup[] =>
  groups
    .filter((group) => group.to > from && group.from < to)
    .map((group) => (group.to > to ? { ...group, to } : group));

/** Extends a range to the start of a group, and keeps it within the list. */
function validRange(groups: readonly RowGroup[], count: number, { from, to }: RowRange): RowRange {
  const first = groupAt(groups, Math.max(0, Math.min(from, count - AT_FIRST))).from;
  return { from: first, to: Math.min(count, Math.max(to, first + 1)) };
}

/** The rows to mount at a distance from the newest end of the list, by the heights that are known or estimated. */
function rangeAt(distance: number, groups: readonly RowGroup[], heightOf: HeightOf): RowRange {
  let index = 0;
  for (let left = distance; left > 0 && groups[index + 1]; index++) left -= heightOf(groups[index]!);
  return { from: groups[Math.max(0, index - 1)]!.from, to: groups[index]!.from + AT_FIRST };
}

/** The rows to mount after the messages have changed: those of the mounted messages that are still in the list. */
function rangeAfterChange(
  mounted: readonly Message[],
  messages: readonly Message[],
  groups: readonly RowGroup[],
  isAtNewest: boolean,
): RowRange {
  const indexOf = ({ id }: Message) => messages.findIndex((message) => message.id === id);
  const newest = mounted.find((message) => indexOf(message) >= 0);
  const oldest = mounted.findLast((message) => indexOf(message) >= 0);
  const first = newest ? indexOf(newest) : 0;
  if (!newest || (isAtNewest && first > AT_FIRST)) return { from: 0, to: firstRows(messages) };
  return { from: isAtNewest ? 0 : groupAt(groups, first).from, to: indexOf(oldest!) + 1 };
}

/**
 * Number of rows to add at an end of the mounted rows that reaches `ready` points beyond the viewport. The closer the
 * end, the more rows are added at once.
 */
function rowsToAdd(ready: number, viewHeight: number): number {
  const ahead = AHEAD * viewHeight;
  return ready > ahead ? 0 : Math.max(MIN_BATCH_ROWS, Math.ceil((4 * (ahead - ready)) / ahead));
}

/** The height to reserve for all rows while some `older` ones are not mounted. It changes only when it is used up. */
function heightToReserve(reserved: number | undefined, mounted: number, older: number): number | undefined {
  if (!older) return undefined;
  const least = mounted + EXTRA_HEIGHT;
  return reserved && reserved >= least ? reserved : least + older * ESTIMATED_ROW_HEIGHT;
}

const rowIn = ({ to, element }: MountedGroup, index: number): Element | undefined => element.children[to - 1 - index];

/** The newest row that begins above the lower edge of the viewport. */
function newestVisible(mounted: readonly MountedGroup[], messages: readonly Message[], view: DOMRect): RowPlace | null {
  for (const group of mounted) {
    if (edgesOf(group.element).top > view.bottom) continue;
    for (let index = group.from; index < group.to; index++) {
      const row = rowIn(group, index);
      const top = row ? edgesOf(row).top : Number.POSITIVE_INFINITY;
      if (row && top <= view.bottom) return { id: messages[index]!.id, row, top };
    }
  }
  return null;
}

/** The rows of which enough is visible to count as seen, newest first. */
function visibleRows(mounted: readonly MountedGroup[], messages: readonly Message[], view: DOMRect) {
  const visible: (RowPlace & { item: Message })[] = [];
  for (const group of mounted) {
    const edges = edgesOf(group.element);
    if (edges.top > view.bottom) continue;
    if (edges.bottom < view.top) break;
    for (let index = group.from; index < group.to; index++) {
      const row = rowIn(group, index);
      if (!row) continue;
      const { top, bottom } = edgesOf(row);
      const part = Math.min(bottom, view.bottom) - Math.max(top, view.top);
      const item = messages[index]!;
      if (part > SEEN * (bottom - top)) visible.push({ id: item.id, row, top, item });
    }
  }
  return visible;
}

/** The mounted rows that are near enough to keep. */
function nearRows(mounted: readonly MountedGroup[], view: DOMRect): RowRange | undefined {
  const far = FAR * view.height;
  const near = mounted.filter(({ element }) => {
    const { top, bottom } = edgesOf(element);
    return top < view.bottom + far && bottom > view.top - far;
  });
  return near[0] && { from: near[0].from, to: near.at(-1)!.to };
}

export function createRowWindow(events: RowWindowEvents) {
  const groupsOf = createRowGrouper();
  const anchor = createScrollAnchor((id) => rowAt(rows.messages.findIndex((message) => message.id === id)));
  /** The box contains the groups, oldest first, and below them a spacer for the newer ones that are not mounted. */
  const dom = { list: null as HTMLElement | null, box: null as HTMLElement | null };
  /** All rows, and those to mount, which begin where a group begins. */
  const rows = {
    messages: [] as readonly Message[],
    groups: [] as RowGroup[],
    mounted: { from: 0, to: 0 } as RowRange,
  };
  /** The last render: whether it is still up to date, and the number of rows in each group. */
  const drawn = { isCurrent: false, sizes: new Map<number, number>() };
  const heights = {
    /** Of groups that were scrolled past, by key. */
    measured: new Map<number, { height: number; rows: number }>(),
    /** Of the spacer. */
    below: 0,
    /** From the oldest mounted row to the newest end. */
    mounted: 0,
    /** Reserved for all rows while some older ones are not mounted. */
    reserved: undefined as number | undefined,
  };
  const scrolling = {
    movedAt: 0,
    checkedOffset: 0,
    /** Until the first scroll or idle moment, the list renders only the visible rows, so that the chat opens sooner. */
    isOpening: true,
    /** Scrolls to the target of a jump, once the rows on the way are mounted. */
    jump: null as (() => void) | null,
  };
  const timers = { frame: 0, rest: undefined as ReturnType<typeof setTimeout> | undefined };
  /** The last request for older messages, and the last report of the visible ones. */
  const asked = { count: 0, at: 0 };
  const reported = { keys: '', at: 0 };

  const heightOf: HeightOf = (group) => {
    const known = heights.measured.get(group.key) ?? { height: 0, rows: 0 };
    return known.height + (group.to - group.from - known.rows) * ESTIMATED_ROW_HEIGHT;
  };

  /** Newest first. */
  function mountedGroups(): MountedGroup[] {
    const groups = groupsIn(rows.groups, rows.mounted);
    return groups.flatMap((group, i) => {
      const element = dom.box?.children[groups.length - 1 - i];
      return element ? { ...group, element } : [];
    });
  }

  function rowAt(index: number): Element | undefined {
    const group = mountedGroups().find(({ to }) => to > index);
    return group && rowIn(group, index);
  }

  /** Keeps the newest visible row where it is during the next render. */
  function holdPlace(): void {
    if (!dom.list?.clientHeight || !drawn.isCurrent) return;
    anchor.hold(newestVisible(mountedGroups(), rows.messages, edgesOf(dom.list)));
  }

  function changeMounted(range: RowRange): void {
    rows.mounted = range;
    drawn.isCurrent = false;
    heights.below = 0;
    for (const group of rows.groups) if (group.to <= range.from) heights.below += heightOf(group);
    heights.reserved = heightToReserve(heights.reserved, heights.mounted, rows.messages.length - range.to);
  }

  /** Mounts these rows and removes all others. */
  function mount(wanted: RowRange): void {
    const { from, to } = validRange(rows.groups, rows.messages.length, wanted);
    if (from === rows.mounted.from && to === rows.mounted.to) return;
    if (from !== rows.mounted.from) holdPlace();
    for (const group of mountedGroups()) {
      if (group.from >= from && group.from < to) continue;
      const { height } = edgesOf(group.element);
      heights.measured.set(group.key, { height, rows: group.to - group.from });
    }
    changeMounted({ from, to });
    events.draw();
  }

  /**
   * Where the list is on the screen. Null while it is covered or has yet to render. After it was covered, this scrolls
   * it back to its place first.
   */
  function visibleArea(): DOMRect | null {
    if (!drawn.isCurrent) return null;
    anchor.catchUp();
    const view = dom.list?.getBoundingClientRect();
    return view?.height && dom.box ? view : null;
  }

  /** Mounts rows that come near the viewport, and asks for older messages. */
  function checkRows(): void {
    timers.frame = 0;
    const view = visibleArea();
    if (!view) return;
    const { from, to } = rows.mounted;
    const older = rows.messages.length - to;
    const { bottom } = edgesOf(dom.box!);
    const { top } = edgesOf(dom.box!.firstElementChild!);
    heights.mounted = bottom - top;
    // How far the mounted rows reach beyond the viewport.
    const above = view.top - top;
    const under = bottom - heights.below - view.bottom;
    if (Date.now() - reported.at > REST_MS) reportVisibleRows(view);
    askForOlder(above + older * ESTIMATED_ROW_HEIGHT, view.height);

    // The list was scrolled past all mounted rows.
    if (above < -view.height || under < -view.height) {
      const there = rangeAt(bottom - view.bottom, rows.groups, heightOf);
      // If rows are lower than estimated, they may not reach the viewport from there. Then only more rows are needed.
      if (there.from < from || there.from >= to) {
        mount(there);
        return;
      }
    }
    if (scrolling.isOpening && above >= 0) return;
    const addedNewer = from > 0 ? rowsToAdd(under, view.height) : 0;
    const addedOlder = older > 0 ? rowsToAdd(above, view.height) : 0;
    if (!addedNewer && !addedOlder) return;
    // The same render removes the rows at the other end.
    const near = nearRows(mountedGroups(), view) ?? rows.mounted;
    mount({ from: addedNewer ? from - addedNewer : near.from, to: addedOlder ? to + addedOlder : near.to });
  }

  const checkSoon = () => {
    timers.frame ||= requestAnimationFrame(checkRows);
  };

  function reportVisibleRows(view: DOMRect): void {
    reported.at = Date.now();
    const visible = visibleRows(mountedGroups(), rows.messages, view);
    const oldest = visible.at(-1);
    if (oldest) anchor.noteSeen(oldest);
    const keys = visible.map(({ id }) => id).join();
    if (keys !== reported.keys) events.see({ viewableItems: visible.map(({ id, item }) => ({ item, key: id })) });
    reported.keys = keys;
  }

  function askForOlder(distance: number, viewHeight: number): void {
    const now = Date.now();
    const count = rows.messages.length;
    if (distance > (dom.list!.scrollTop ? END : viewHeight / 2)) return;
    if (asked.count === count && now - asked.at < ASK_AGAIN_MS) return;
    asked.count = count;
    asked.at = now;
    events.oldestNear();
  }

  function onScroll(): void {
    if (!dom.list!.clientHeight) return;
    scrolling.movedAt = Date.now();
    scrolling.isOpening = false;
    const offset = -dom.list!.scrollTop;
    events.moved(offset);
    if (Math.abs(offset - scrolling.checkedOffset) >= CHECK_DISTANCE) {
      scrolling.checkedOffset = offset;
      checkSoon();
    }
    timers.rest ??= setTimeout(rest, REST_MS);
  }

  /** Called during scrolling, and once more when it has ended. */
  function rest(): void {
    timers.rest = undefined;
    const view = visibleArea();
    if (!view) return;
    if (Date.now() - scrolling.movedAt < REST_MS) {
      timers.rest = setTimeout(rest, REST_MS);
      return;
    }
    scrolling.isOpening = false;
    checkSoon();
    reportVisibleRows(view);
    mount(nearRows(mountedGroups(), view) ?? rows.mounted);
  }

  /** Scrolls to a row as soon as the rows on the way are mounted. */
  function jumpTo(index: number, animated: boolean | null | undefined, scroll: (behavior: ScrollBehavior) => void) {
    const { from, to } = rows.mounted;
    const missing = Math.max(from - index, index - to + 1);
    const isSmooth = animated && missing <= MAX_SMOOTH_ROWS;
    scrolling.jump = () => scroll(isSmooth ? 'smooth' : 'instant');
    const around = { from: index - AT_FIRST / 2, to: index + AT_FIRST / 2 };
    if (isSmooth) mount({ from: Math.min(from, around.from), to: Math.max(to, around.to) });
    else if (missing > 0) mount(around);
    events.draw();
  }

  const handle: ListHandle = {
    scrollToIndex: ({ index, animated }) =>
      jumpTo(index, animated, (behavior) => {
        const row = rowAt(index);
        if (!row) return;
        const [at, view] = [edgesOf(row), edgesOf(dom.list!)];
        dom.list!.scrollBy({ top: (at.top + at.bottom - view.top - view.bottom) / 2, behavior });
      }),
    scrollToOffset: ({ offset, animated }) =>
      jumpTo(0, animated, (behavior) => dom.list!.scrollTo({ top: -offset, behavior })),
  };

  return {
    handle,

    /** Receives the messages during render. Returns the mounted groups, oldest first, and the space around them. */
    take(messages: readonly Message[], keepsPlace: boolean) {
      anchor.allowScrolling();
      if (messages !== rows.messages) {
        if (keepsPlace) holdPlace();
        anchor.rowsChanged(keepsPlace);
        const { from, to } = rows.mounted;
        const old = rows.messages.slice(from, to);
        rows.messages = messages;
        rows.groups = groupsOf(messages);
        changeMounted(rangeAfterChange(old, messages, rows.groups, from === 0 && !keepsPlace));
      }
      const groups = groupsIn(rows.groups, rows.mounted).reverse();
      return {
        groups: groups.map((group, i) => ({
          ...group,
          isSteady: i > 0 && drawn.sizes.get(group.key) === group.to - group.from,
        })),
        below: heights.below,
        height: heights.reserved,
      };
    },

    /** Called when the rows are in the DOM. */
    drawn(): void {
      drawn.isCurrent = true;
      drawn.sizes = new Map(groupsIn(rows.groups, rows.mounted).map(({ key, from, to }) => [key, to - from]));
      anchor.restore();
      scrolling.jump?.();
      scrolling.jump = null;
      checkSoon();
      timers.rest ??= setTimeout(rest, REST_MS);
    },

    box(element: HTMLElement | null): void {
      dom.box = element;
    },

    list(element: HTMLElement | null) {
      dom.list = element;
      anchor.list(element);
      if (!element) return;
      const sizeWatch = new ResizeObserver(() => {
        if (drawn.isCurrent) anchor.catchUp();
        checkSoon();
      });
      sizeWatch.observe(element);
      element.addEventListener('scroll', onScroll, { passive: true });
      return () => {
        sizeWatch.disconnect();
        element.removeEventListener('scroll', onScroll);
        cancelAnimationFrame(timers.frame);
        clearTimeout(timers.rest);
        timers.frame = 0;
        timers.rest = undefined;
        dom.list = null;
        anchor.list(null);
      };
    },
  };
}
