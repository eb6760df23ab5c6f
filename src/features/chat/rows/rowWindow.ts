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

export function createRowWindow(events: RowWindowEvents) {
  const groupsOf = createRowGrouper();
  const anchor = createScrollAnchor((id) => rowAt(messages.findIndex((message) => message.id === id)));
  let list: HTMLElement | null = null;
  /** Contains the groups, oldest first, and below them a spacer for the groups that were removed. */
  let box: HTMLElement | null = null;
  let messages: readonly Message[] = [];
  let groups: RowGroup[] = [];
  /** The rows from index `from`, where a group begins, up to `to` are mounted. */
  let from = 0;
  let to = 0;
  let isDrawn = false;
  /** Number of rows in each group at the last render. */
  let sizes = new Map<number, number>();
  /** Measured heights of groups that were scrolled past, by key. */
  const heights = new Map<number, { height: number; rows: number }>();
  let below = 0;
  /**
   * Height from the oldest mounted row to the newest end, and the height reserved for all rows while some older ones
   * are not mounted.
   */
  let drawnHeight = 0;
  let height: number | undefined;
  let arrive: (() => void) | null = null;
  let frame = 0;
  let resting: ReturnType<typeof setTimeout> | undefined;
  let movedAt = 0;
  let asked = { length: 0, at: 0 };
  let seen = '';
  let reportedAt = 0;
  let checkedOffset = 0;
  /** Until the first scroll or idle moment, the list renders only the visible rows, so that the chat opens sooner. */
  let isOpening = true;

  function heightOf(group: RowGroup): number {
    const known = heights.get(group.key) ?? { height: 0, rows: 0 };
    return known.height + (group.to - group.from - known.rows) * ESTIMATED_ROW_HEIGHT;
  }

  const groupAt = (index: number) => groups.find((group) => group.to > index) ?? groups.at(-1)!;
  const drawnGroups = () => groups.filter((group) => group.to > from && group.from < to);

  /** The mounted groups with their elements, newest first. */
  function boxes(): { group: RowGroup; element: Element }[] {
    const drawn = drawnGroups();
    return drawn.flatMap((group, i) => {
      const element = box?.children[drawn.length - 1 - i];
      return element ? { group, element } : [];
    });
  }

  function rowAt(index: number): Element | undefined {
    const found = boxes().find(({ group }) => group.to > index);
    return found?.element.children[Math.min(found.group.to, to) - 1 - index];
  }

  function newestVisible(): RowPlace | null {
    if (!list?.clientHeight || !isDrawn) return null;
    const view = edgesOf(list);
    for (const { group, element } of boxes()) {
      if (edgesOf(element).top > view.bottom) continue;
      for (let index = group.from; index < Math.min(group.to, to); index++) {
        const row = rowAt(index);
        const top = row ? edgesOf(row).top : Number.POSITIVE_INFINITY;
        if (row && top <= view.bottom) return { id: messages[index]!.id, row, top };
      }
    }
    return null;
  }

  function place(): void {
    below = 0;
    for (const group of groups) if (group.to <= from) below += heightOf(group);
    const left = messages.length - to;
    if (!left) height = undefined;
    else if (!height || height < drawnHeight + EXTRA_HEIGHT)
      height = drawnHeight + EXTRA_HEIGHT + left * ESTIMATED_ROW_HEIGHT;
  }

  function setRows(newer: number, older: number): void {
    const first = groupAt(Math.max(0, Math.min(newer, messages.length - AT_FIRST))).from;
    const end = Math.min(messages.length, Math.max(older, first + 1));
    if (first === from && end === to) return;
    if (first !== from) anchor.hold(newestVisible());
    for (const { group, element } of boxes()) {
      if (group.from >= first && group.from < end) continue;
      heights.set(group.key, {
        height: element.getBoundingClientRect().height,
        rows: Math.min(group.to, to) - group.from,
      });
    }
    from = first;
    to = end;
    isDrawn = false;
    place();
    events.draw();
  }

  function checkRows(): void {
    frame = 0;
    if (isDrawn) anchor.catchUp();
    const view = list?.getBoundingClientRect();
    if (!view?.height || !box || !isDrawn) return;
    const { bottom } = box.getBoundingClientRect();
    const { top } = box.firstElementChild!.getBoundingClientRect();
    drawnHeight = bottom - top;
    const above = view.top - top;
    const under = bottom - below - view.bottom;
    if (Date.now() - reportedAt > REST_MS) reportVisibleRows(view);
    askForOlder(above + (messages.length - to) * ESTIMATED_ROW_HEIGHT, view.height);

    // The list was scrolled past all mounted rows.
    if (above < -view.height || under < -view.height) {
      let index = 0;
      for (let left = bottom - view.bottom; left > 0 && groups[index + 1]; index++) left -= heightOf(groups[index]!);
      const first = groups[Math.max(0, index - 1)]!.from;
      // If rows are lower than estimated, they may not reach the viewport from there. Then only more rows are needed.
      if (first < from || first >= to) {
        setRows(first, groups[index]!.from + AT_FIRST);
        return;
      }
    }
    if (isOpening && above >= 0) return;
    // The closer the edge, the more rows are added at once.
    const ahead = AHEAD * view.height;
    const missing = (ready: number) =>
      ready > ahead ? 0 : Math.max(MIN_BATCH_ROWS, Math.ceil((4 * (ahead - ready)) / ahead));
    const newer = from > 0 ? missing(under) : 0;
    const older = to < messages.length ? missing(above) : 0;
    if (!newer && !older) return;
    // The same render removes the rows at the other end.
    const near = nearRows(view);
    setRows(newer ? from - newer : near.from, older ? to + older : near.to);
  }

  /** The mounted rows that are near enough to keep. */
  function nearRows(view: DOMRect): { from: number; to: number } {
    const far = FAR * view.height;
    const near = boxes().filter(({ element }) => {
      const { top, bottom } = edgesOf(element);
      return top < view.bottom + far && bottom > view.top - far;
    });
    return { from: near[0]?.group.from ?? from, to: Math.min(to, near.at(-1)?.group.to ?? to) };
  }

  function reportVisibleRows(view: DOMRect): void {
    reportedAt = Date.now();
    const viewableItems: { item: Message; key: string }[] = [];
    for (const { group, element } of boxes()) {
      const edges = edgesOf(element);
      if (edges.top > view.bottom) continue;
      if (edges.bottom < view.top) break;
      for (let index = group.from; index < Math.min(group.to, to); index++) {
        const row = element.children[Math.min(group.to, to) - 1 - index];
        if (!row) continue;
        const { top, bottom } = edgesOf(row);
        const part = Math.min(bottom, view.bottom) - Math.max(top, view.top);
        const item = messages[index]!;
        if (part <= SEEN * (bottom - top)) continue;
        viewableItems.push({ item, key: item.id });
        anchor.noteSeen({ id: item.id, row, top });
      }
    }
    const keys = viewableItems.map(({ key }) => key).join();
    if (keys !== seen) events.see({ viewableItems });
    seen = keys;
  }

  const checkSoon = () => {
    frame ||= requestAnimationFrame(checkRows);
  };

  function askForOlder(left: number, viewHeight: number): void {
    const now = Date.now();
    if (left > (list!.scrollTop ? END : viewHeight / 2)) return;
    if (asked.length === messages.length && now - asked.at < ASK_AGAIN_MS) return;
    asked = { length: messages.length, at: now };
    events.oldestNear();
  }

  function scrolled(): void {
    if (!list!.clientHeight) return;
    movedAt = Date.now();
    isOpening = false;
    const offset = -list!.scrollTop;
    events.moved(offset);
    if (Math.abs(offset - checkedOffset) >= CHECK_DISTANCE) {
      checkedOffset = offset;
      checkSoon();
    }
    resting ??= setTimeout(rest, REST_MS);
  }

  /** Called during scrolling, and once more when it has ended. */
  function rest(): void {
    resting = undefined;
    if (isDrawn) anchor.catchUp();
    const view = list?.getBoundingClientRect();
    if (!view?.height || !box || !isDrawn) return;
    if (Date.now() - movedAt < REST_MS) {
      resting = setTimeout(rest, REST_MS);
      return;
    }
    isOpening = false;
    checkSoon();
    reportVisibleRows(view);
    const near = nearRows(view);
    setRows(near.from, near.to);
  }

  /** Scrolls to a row as soon as the rows on the way are mounted. */
  function goToRow(
    index: number,
    animated: boolean | null | undefined,
    scroll: (behavior: ScrollBehavior) => void,
  ): void {
    const missing = Math.max(from - index, index - to + 1);
    const glides = animated && missing <= MAX_SMOOTH_ROWS;
    arrive = () => scroll(glides ? 'smooth' : 'instant');
    const [newer, older] = [index - AT_FIRST / 2, index + AT_FIRST / 2];
    if (glides) setRows(Math.min(from, newer), Math.max(to, older));
    else if (missing > 0) setRows(newer, older);
    events.draw();
  }

  const handle: ListHandle = {
    scrollToIndex: ({ index, animated }) =>
      goToRow(index, animated, (behavior) => {
        const row = rowAt(index);
        if (!row) return;
        const [at, view] = [edgesOf(row), edgesOf(list!)];
        list!.scrollBy({ top: (at.top + at.bottom - view.top - view.bottom) / 2, behavior });
      }),
    scrollToOffset: ({ offset, animated }) =>
      goToRow(0, animated, (behavior) => list!.scrollTo({ top: -offset, behavior })),
  };

  return {
    handle,

    /** Receives the messages during render. Returns the mounted groups, oldest first, and the space around them. */
    take(next: readonly Message[], keepsPlace: boolean) {
      anchor.allowScrolling();
      if (next !== messages) {
        const held = messages.slice(from, to);
        const isNear = from === 0 && !keepsPlace;
        if (keepsPlace) anchor.hold(newestVisible());
        anchor.rowsChanged(keepsPlace);
        isDrawn = false;
        groups = groupsOf(next);
        messages = next;
        const indexOf = ({ id }: Message) => next.findIndex((message) => message.id === id);
        const newest = held.find((message) => indexOf(message) >= 0);
        const oldest = held.findLast((message) => indexOf(message) >= 0);
        const first = newest ? indexOf(newest) : 0;
        if (!newest || (isNear && first > AT_FIRST)) [from, to] = [0, firstRows(next)];
        else [from, to] = [isNear ? 0 : groupAt(first).from, indexOf(oldest!) + 1];
        place();
      }
      const drawn = drawnGroups().reverse();
      return {
        groups: drawn.map((group, i) => ({
          ...group,
          to: Math.min(group.to, to),
          isSteady: i > 0 && sizes.get(group.key) === Math.min(group.to, to) - group.from,
        })),
        below,
        height,
      };
    },

    /** Called when the rows are in the DOM. */
    drawn(): void {
      isDrawn = true;
      sizes = new Map(drawnGroups().map((group) => [group.key, Math.min(group.to, to) - group.from]));
      anchor.restore();
      arrive?.();
      arrive = null;
      checkSoon();
      resting ??= setTimeout(rest, REST_MS);
    },

    box(mounted: HTMLElement | null): void {
      box = mounted;
    },

    list(mounted: HTMLElement | null) {
      list = mounted;
      anchor.list(mounted);
      if (!mounted) return;
      const sizeWatch = new ResizeObserver(() => {
        if (isDrawn) anchor.catchUp();
        checkSoon();
      });
      sizeWatch.observe(mounted);
      mounted.addEventListener('scroll', scrolled, { passive: true });
      return () => {
        sizeWatch.disconnect();
        mounted.removeEventListener('scroll', scrolled);
        cancelAnimationFrame(frame);
        clearTimeout(resting);
        frame = 0;
        resting = undefined;
        list = null;
        anchor.list(null);
      };
    },
  };
}
