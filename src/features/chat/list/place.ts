/** Owns the scroll position of the message list, and brings other messages onto the screen. */
import { showAlert } from '@/foundation/alerts';
import { createStore } from '@/foundation/stores/store';
import { reduceMotion } from '@/foundation/ui/motion';
import type { ChatRoom } from '@/messaging/room/chatRoom';
import type { Message } from '@/messaging/types';
import { rowIndexOf } from '../rows/albums';
import type { ListHandle } from '../rows/rowWindow';
import type { JumpTarget, OpenChat } from '../state/chatState';
import type { Later } from '../state/useLater';

/**
 * Distances from the newest message, in points. Beyond the first, the visible messages keep their place when new ones
 * arrive. Beyond the second, the button to the newest message appears.
 */
const AWAY = 40;
const FAR = 450;
/** Distance from the lower end of an old part of the chat, in points, at which the messages after it are loaded. */
const NEAR_END = 2000;

/** Delays after which the position is checked again, since loaded rows render a moment later. */
const LOOK_AGAIN_AFTER_MS = [50, 400, 400, 400];
const SCROLL_TRIES = 6;
const SCROLL_RETRY_MS = 150;
const ARRIVAL_MS = 600;
const HIGHLIGHT_MS = 2500;
/** Longer jumps aren't animated, because they would scroll through rows that aren't rendered yet. */
const GLIDE_ROWS = 30;

interface Place {
  /**
   * The newest message when the user scrolled away from it; "" if there was none, null while the newest one is near.
   */
  leftAt: string | null;
  isAway: boolean;
  /** Shows the button to the newest message even without new messages. */
  isFar: boolean;
}

const AT_NEWEST: Place = { leftAt: null, isAway: false, isFar: false };

type Current = Pick<OpenChat, 'messages' | 'messagesById' | 'state' | 't'> & {
  room: Pick<ChatRoom, 'isPast' | 'loadNewer' | 'messages' | 'showAround' | 'showNewest'>;
};

export type ListPlace = ReturnType<typeof createPlace>;

/** `now` returns the current state of the chat. */
export function createPlace(now: () => Current, later: Later) {
  const store = createStore<Place>(AT_NEWEST);
  let list: ListHandle | null = null;
  let target: { id: string; tries: number } | null = null;
  let offset = 0;
  /** Expected arrival at the target, in ms. Until then, an old part of the chat must not load newer messages below. */
  let restsAt = 0;

  const indexOf = (id: string) => rowIndexOf(now().messages ?? [], id);

  function scrollTo(index: number): void {
    const { isPast } = now().room;
    restsAt = Date.now() + ARRIVAL_MS;
    if (isPast) {
      // With few messages below the target the list doesn't scroll, but it must keep its place when newer ones are
      // added.
      store.set((held) => ({ ...held, isAway: true }));
      later(loadNewer, ARRIVAL_MS);
    }
    const animated = index < GLIDE_ROWS && !isPast && !reduceMotion();
    try {
      list?.scrollToIndex({ index, viewPosition: 0.5, animated });
    } catch {
      // The list has changed meanwhile and has no such row.
    }
  }

  function loadNewer(): void {
    const { room, messages } = now();
    if (!room.isPast || offset > NEAR_END || Date.now() < restsAt) return;
    // The messages of the last page may still be joining the list a few at a time.
    if (room.messages?.[0] === messages?.[0]) room.loadNewer();
  }

  function highlight(id: string): void {
    const { state } = now();
    state.set((held) => ({ ...held, highlightedMessage: id }));
    later(
      () => state.set((held) => (held.highlightedMessage === id ? { ...held, highlightedMessage: null } : held)),
      HIGHLIGHT_MS,
    );
  }

  function find(id: string): boolean {
    const index = indexOf(id);
    if (index < 0) return false;
    highlight(id);
    target = { id, tries: 0 };
    scrollTo(index);
    return true;
  }

  async function jumpTo({ id, created_at }: JumpTarget): Promise<void> {
    target = null;
    if (find(id)) return;
    const { messagesById, room, t } = now();
    const since = created_at || messagesById.get(id)?.created_at;
    const giveUp = () => {
      restsAt = 0;
      showAlert('', t.messageUnavailable);
    };
    if (!since) return giveUp();
    restsAt = Number.POSITIVE_INFINITY;
    const wanted = { id, tries: 0 };
    target = wanted;
    await room.showAround(since, () => wanted === target).catch(() => {});
    const lookAgain = ([wait, ...waits]: number[]) => {
      if (wait === undefined) return giveUp();
      later(() => {
        // Stops if the user has gone elsewhere meanwhile.
        if (wanted === target && !find(id)) lookAgain(waits);
      }, wait);
    };
    lookAgain(LOOK_AGAIN_AFTER_MS);
  }

  return {
    store,
    jumpTo,

    showNewest(): void {
      target = null;
      restsAt = 0;
      store.set(AT_NEWEST);
      const { room } = now();
      if (room.isPast) room.showNewest();
      else if (offset > 0) list?.scrollToOffset({ offset: 0, animated: offset < 4000 && !reduceMotion() });
    },

    /** Call this when the list scrolls. `to` is the distance from its newest end. */
    moved(to: number): void {
      offset = to;
      loadNewer();
      const { room } = now();
      const isAway = offset > AWAY || room.isPast;
      const isFar = offset > FAR || room.isPast;
      store.set((held) => {
        // In an old part of the chat, nothing that follows counts as new. Elsewhere this uses the newest message of the
        // room, because the list may still be adding messages after a jump.
        const newest = room.isPast ? '' : (room.messages?.[0]?.id ?? '');
        const leftAt = isAway ? (held.leftAt ?? newest) : null;
        const isSame = leftAt === held.leftAt && isAway === held.isAway && isFar === held.isFar;
        return isSame ? held : { leftAt, isAway, isFar };
      });
    },

    /** Props for the list component. */
    list: {
      ref(mounted: ListHandle | null): void {
        list = mounted;
        // Each list starts at its newest end.
        offset = 0;
      },

      /**
       * The list doesn't know the position of a row that was never rendered. This scrolls to an estimate and tries
       * again.
       */
      onScrollToIndexFailed({ index, averageItemLength }: { index: number; averageItemLength: number }): void {
        list?.scrollToOffset({ offset: averageItemLength * index, animated: false });
        const wanted = target;
        if (!wanted || wanted.tries >= SCROLL_TRIES) return;
        wanted.tries += 1;
        later(() => {
          const now = wanted === target ? indexOf(wanted.id) : -1;
          if (now >= 0) scrollTo(now);
        }, SCROLL_RETRY_MS * wanted.tries);
      },
    },
  };
}

/** Number of messages from others since the user scrolled away. */
export function newSince(messages: readonly Message[], leftAt: string | null, myId: string): number {
  const index = leftAt ? messages.findIndex(({ id }) => id === leftAt) : 0;
  return messages.slice(0, Math.max(0, index)).filter(({ kind, sender_id }) => kind !== 'system' && sender_id !== myId)
    .length;
}
