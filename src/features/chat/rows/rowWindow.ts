/**
 * Which rows of an open chat exist in the browser: those near the window. They are made a few at a time as they come near,
 * and given up by the pack when they are far: each one that exists costs the browser something in every frame.
 */
import type { FlatList } from 'react-native';
import type { Message } from '@/messaging/types';
import { createPacker, type Pack } from './packs';

export type ListHandle = Pick<FlatList<Message>, 'scrollToIndex' | 'scrollToOffset'>;

/** Rows rendered at first, enough to fill a window. */
const AT_FIRST = 14;
/** In points: the header and the composer together, a row of one line, and each further line. */
const [BARS, LOWEST, LINE] = [110, 36, 22];
/** In windows: so far beyond the edges rows are made; further away they are given up. */
const AHEAD = 1.5;
const FAR = 3;
/** Each render costs about one extra row, so rows are added in batches of at least this size. */
const MIN_BATCH_ROWS = 5;
/** How high a row is that was never drawn. */
const USUAL = 64;
/** The list glides past so many rows that have to be made for it; further it jumps. */
const GLIDE = 60;
const REST_MS = 150;
/** Distance to the oldest message, in points, at which older ones are loaded. A failed attempt is repeated after a while. */
const END = 2500;
const ASK_AGAIN_MS = 3000;
/** Room above the rows, so that they need not be moved for each one that is added. */
const SPARE = 1000;
/** The list is looked at each time that it has moved so far, in points, and when it rests. */
const STRIDE = 100;
/** Fraction of a row that must be visible for the row to count as seen. */
const SEEN = 0.2;

interface RowWindowEvents {
  /** The list has other rows now. */
  draw(): void;
  /** Hears how far from its newest end the list is. */
  moved(offset: number): void;
  /** Hears which rows can be seen. */
  see(seen: { viewableItems: { item: Message; key: string }[] }): void;
  oldestNear(): void;
}

interface RowPlace {
  id: string;
  row: Element;
  top: number;
}

/** How many of the newest rows are drawn when a chat opens: as few as fill the window, were each as low as it can be. */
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
  const packsOf = createPacker();
  let list: HTMLElement | null = null;
  /** Holds the packs, the oldest first, and below them the room of those that were given up. */
  let box: HTMLElement | null = null;
  let messages: readonly Message[] = [];
  let packs: Pack[] = [];
  /** The rows from the newer `from`, where a pack begins, up to `to` exist. */
  let from = 0;
  let to = 0;
  let isDrawn = false;
  /** How many rows each pack had when it was last drawn. */
  let sizes = new Map<number, number>();
  /** Measured heights of packs that were scrolled past, by key. */
  const heights = new Map<number, { height: number; rows: number }>();
  let below = 0;
  /** Of all rows, and of the room for them while there are older ones to come. */
  let drawnHeight = 0;
  let height: number | undefined;
  let arrive: (() => void) | null = null;
  /** A row on the screen that has to stay where it is while others change. */
  let kept: RowPlace | null = null;
  /** The oldest row on the screen when it was last looked at, and whether rows came in since under another screen. */
  let lastSeen: RowPlace | null = null;
  let isBehind = false;
  let frame = 0;
  let resting: ReturnType<typeof setTimeout> | undefined;
  let movedAt = 0;
  let asked = { length: 0, at: 0 };
  let seen = '';
  let toldAt = 0;
  let lookedFrom = 0;
  /** Until the first scroll or idle moment, the list renders only the visible rows, so that the chat opens sooner. */
  let isOpening = true;

  function heightOf(pack: Pack): number {
    const known = heights.get(pack.key) ?? { height: 0, rows: 0 };
    return known.height + (pack.to - pack.from - known.rows) * USUAL;
  }

  const packAt = (index: number) => packs.find((pack) => pack.to > index) ?? packs.at(-1)!;
  const drawnPacks = () => packs.filter((pack) => pack.to > from && pack.from < to);

  /** The packs that exist with their boxes, newest first. */
  function boxes(): { pack: Pack; element: Element }[] {
    const drawn = drawnPacks();
    return drawn.flatMap((pack, i) => {
      const element = box?.children[drawn.length - 1 - i];
      return element ? { pack, element } : [];
    });
  }

  function rowAt(index: number): Element | undefined {
    const found = boxes().find(({ pack }) => pack.to > index);
    return found?.element.children[Math.min(found.pack.to, to) - 1 - index];
  }

  function keepPlace(): void {
    if (!list?.clientHeight || !isDrawn) return;
    const view = edgesOf(list);
    for (const { pack, element } of boxes()) {
      if (edgesOf(element).top > view.bottom) continue;
      for (let index = pack.from; index < Math.min(pack.to, to); index++) {
        const row = rowAt(index);
        const top = row ? edgesOf(row).top : Number.POSITIVE_INFINITY;
        if (!row || top > view.bottom) continue;
        kept = { id: messages[index]!.id, row, top };
        return;
      }
    }
  }

  function restorePlace(): void {
    const row = kept && rowAt(messages.findIndex(({ id }) => id === kept!.id));
    const moved = row ? edgesOf(row).top - kept!.top : 0;
    kept = null;
    // The browser may round places to its own pixels.
    if (Math.abs(moved) >= 1) list!.scrollBy({ top: moved, behavior: 'instant' });
  }

  /** Under another screen the list has no size, so it could not keep its place when rows came in. */
  function catchUp(): void {
    if (!isBehind || !isDrawn || !list?.clientHeight) return;
    isBehind = false;
    kept = lastSeen;
    restorePlace();
  }

  function place(): void {
    below = 0;
    for (const pack of packs) if (pack.to <= from) below += heightOf(pack);
    const left = messages.length - to;
    if (!left) height = undefined;
    else if (!height || height < drawnHeight + SPARE) height = drawnHeight + SPARE + left * USUAL;
  }

  function setRows(newer: number, older: number): void {
    const first = packAt(Math.max(0, Math.min(newer, messages.length - AT_FIRST))).from;
    const end = Math.min(messages.length, Math.max(older, first + 1));
    if (first === from && end === to) return;
    if (first !== from) keepPlace();
    for (const { pack, element } of boxes()) {
      if (pack.from >= first && pack.from < end) continue;
      heights.set(pack.key, {
        height: element.getBoundingClientRect().height,
        rows: Math.min(pack.to, to) - pack.from,
      });
    }
    from = first;
    to = end;
    isDrawn = false;
    place();
    events.draw();
  }

  function look(): void {
    frame = 0;
    catchUp();
    const view = list?.getBoundingClientRect();
    if (!view?.height || !box || !isDrawn) return;
    const { bottom } = box.getBoundingClientRect();
    const { top } = box.firstElementChild!.getBoundingClientRect();
    drawnHeight = bottom - top;
    const above = view.top - top;
    const under = bottom - below - view.bottom;
    if (Date.now() - toldAt > REST_MS) tellSeen(view);
    askForOlder(above + (messages.length - to) * USUAL, view.height);

    // The list was moved past all rows that exist.
    if (above < -view.height || under < -view.height) {
      let index = 0;
      for (let left = bottom - view.bottom; left > 0 && packs[index + 1]; index++) left -= heightOf(packs[index]!);
      const first = packs[Math.max(0, index - 1)]!.from;
      // Rows that are lower than was guessed may not reach the window from there: then they only have to become more.
      if (first < from || first >= to) {
        setRows(first, packs[index]!.from + AT_FIRST);
        return;
      }
    }
    if (isOpening && above >= 0) return;
    // The nearer the edge comes, the more rows are made at once.
    const ahead = AHEAD * view.height;
    const missing = (ready: number) =>
      ready > ahead ? 0 : Math.max(MIN_BATCH_ROWS, Math.ceil((4 * (ahead - ready)) / ahead));
    const newer = from > 0 ? missing(under) : 0;
    const older = to < messages.length ? missing(above) : 0;
    if (!newer && !older) return;
    // In the same drawing those at the other end go.
    const near = nearRows(view);
    setRows(newer ? from - newer : near.from, older ? to + older : near.to);
  }

  /** The rows that exist and are worth keeping. */
  function nearRows(view: DOMRect): { from: number; to: number } {
    const far = FAR * view.height;
    const near = boxes().filter(({ element }) => {
      const { top, bottom } = edgesOf(element);
      return top < view.bottom + far && bottom > view.top - far;
    });
    return { from: near[0]?.pack.from ?? from, to: Math.min(to, near.at(-1)?.pack.to ?? to) };
  }

  function tellSeen(view: DOMRect): void {
    toldAt = Date.now();
    const viewableItems: { item: Message; key: string }[] = [];
    for (const { pack, element } of boxes()) {
      const edges = edgesOf(element);
      if (edges.top > view.bottom) continue;
      if (edges.bottom < view.top) break;
      for (let index = pack.from; index < Math.min(pack.to, to); index++) {
        const row = element.children[Math.min(pack.to, to) - 1 - index];
        if (!row) continue;
        const { top, bottom } = edgesOf(row);
        const part = Math.min(bottom, view.bottom) - Math.max(top, view.top);
        const item = messages[index]!;
        if (part <= SEEN * (bottom - top)) continue;
        viewableItems.push({ item, key: item.id });
        lastSeen = { id: item.id, row, top };
      }
    }
    const keys = viewableItems.map(({ key }) => key).join();
    if (keys !== seen) events.see({ viewableItems });
    seen = keys;
  }

  const lookSoon = () => {
    frame ||= requestAnimationFrame(look);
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
    if (Math.abs(offset - lookedFrom) >= STRIDE) {
      lookedFrom = offset;
      lookSoon();
    }
    resting ??= setTimeout(rest, REST_MS);
  }

  /** Called during scrolling, and once more when it has ended. */
  function rest(): void {
    resting = undefined;
    catchUp();
    const view = list?.getBoundingClientRect();
    if (!view?.height || !box || !isDrawn) return;
    if (Date.now() - movedAt < REST_MS) {
      resting = setTimeout(rest, REST_MS);
      return;
    }
    isOpening = false;
    lookSoon();
    tellSeen(view);
    const near = nearRows(view);
    setRows(near.from, near.to);
  }

  /** Goes to a row as soon as those on the way exist. */
  function go(index: number, animated: boolean | null | undefined, scroll: (behavior: ScrollBehavior) => void): void {
    const missing = Math.max(from - index, index - to + 1);
    const glides = animated && missing <= GLIDE;
    arrive = () => scroll(glides ? 'smooth' : 'instant');
    const [newer, older] = [index - AT_FIRST / 2, index + AT_FIRST / 2];
    if (glides) setRows(Math.min(from, newer), Math.max(to, older));
    else if (missing > 0) setRows(newer, older);
    events.draw();
  }

  const handle: ListHandle = {
    scrollToIndex: ({ index, animated }) =>
      go(index, animated, (behavior) => {
        const row = rowAt(index);
        if (!row) return;
        const [at, view] = [edgesOf(row), edgesOf(list!)];
        list!.scrollBy({ top: (at.top + at.bottom - view.top - view.bottom) / 2, behavior });
      }),
    scrollToOffset: ({ offset, animated }) => go(0, animated, (behavior) => list!.scrollTo({ top: -offset, behavior })),
  };

  return {
    handle,

    /** Hears of the messages while they are drawn; gives the packs that exist, oldest first, and the room around them. */
    take(next: readonly Message[], keepsPlace: boolean) {
      // The user has scrolled on since other rows were asked for; that must not be taken back.
      if (kept?.row.isConnected) kept.top = edgesOf(kept.row).top;
      if (next !== messages) {
        const held = messages.slice(from, to);
        const isNear = from === 0 && !keepsPlace;
        if (keepsPlace) keepPlace();
        isBehind = keepsPlace && (isBehind || list?.clientHeight === 0);
        isDrawn = false;
        packs = packsOf(next);
        messages = next;
        const indexOf = ({ id }: Message) => next.findIndex((message) => message.id === id);
        const newest = held.find((message) => indexOf(message) >= 0);
        const oldest = held.findLast((message) => indexOf(message) >= 0);
        const first = newest ? indexOf(newest) : 0;
        if (!newest || (isNear && first > AT_FIRST)) [from, to] = [0, firstRows(next)];
        else [from, to] = [isNear ? 0 : packAt(first).from, indexOf(oldest!) + 1];
        place();
      }
      const drawn = drawnPacks().reverse();
      return {
        packs: drawn.map((pack, i) => ({
          ...pack,
          to: Math.min(pack.to, to),
          isSteady: i > 0 && sizes.get(pack.key) === Math.min(pack.to, to) - pack.from,
        })),
        below,
        height,
      };
    },

    /** The rows stand in the page. */
    drawn(): void {
      isDrawn = true;
      sizes = new Map(drawnPacks().map((pack) => [pack.key, Math.min(pack.to, to) - pack.from]));
      restorePlace();
      arrive?.();
      arrive = null;
      lookSoon();
      resting ??= setTimeout(rest, REST_MS);
    },

    box(mounted: HTMLElement | null): void {
      box = mounted;
    },

    list(mounted: HTMLElement | null) {
      list = mounted;
      if (!mounted) return;
      const sizeWatch = new ResizeObserver(() => {
        catchUp();
        lookSoon();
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
      };
    },
  };
}

const edgesOf = (element: Element) => element.getBoundingClientRect();
