/** Where the list of messages stands, and the ways to bring another message on the screen. */
import { showAlert } from '@/foundation/alerts';
import { createStore } from '@/foundation/stores/store';
import { reduceMotion } from '@/foundation/ui/motion';
import type { ChatRoom } from '@/messaging/room/chatRoom';
import type { Message } from '@/messaging/types';
import { rowIndexOf } from '../rows/albums';
import type { ListHandle } from '../rows/rowWindow';
import type { JumpTarget, OpenChat } from '../state/chatState';
import type { Later } from '../state/useLater';

/** From the newest end, in points: further away than the first, what is seen keeps its place; than the second, the way back is offered. */
const AWAY = 40;
const FAR = 450;
/** Closer to the end of a part far back, what follows on it is loaded. */
const NEAR_END = 2000;

/** Delays after which the position is checked again, since loaded rows render a moment later. */
const LOOK_AGAIN_AFTER_MS = [50, 400, 400, 400];
const SCROLL_TRIES = 6;
const SCROLL_RETRY_MS = 150;
const ARRIVAL_MS = 600;
const HIGHLIGHT_MS = 2500;
/** Further than so many rows the list does not glide: it would pass through rows that are not drawn yet. */
const GLIDE_ROWS = 30;

interface Place {
  /** The newest message when the user scrolled away from it; "" when there was none, null while the newest is near. */
  leftAt: string | null;
  isAway: boolean;
  /** The way back is offered even if nothing new came. */
  isFar: boolean;
}

const AT_NEWEST: Place = { leftAt: null, isAway: false, isFar: false };

type Current = Pick<OpenChat, 'messages' | 'messagesById' | 'state' | 't'> & {
  room: Pick<ChatRoom, 'isPast' | 'loadNewer' | 'messages' | 'showAround' | 'showNewest'>;
};

export type ListPlace = ReturnType<typeof createPlace>;

/** `now` gives what holds at the moment. */
export function createPlace(now: () => Current, later: Later) {
  const store = createStore<Place>(AT_NEWEST);
  let list: ListHandle | null = null;
  let target: { id: string; tries: number } | null = null;
  let offset = 0;
  /** In a part far back nothing may come in below before the list has arrived at the wanted message: then, in ms. */
  let restsAt = 0;

  const indexOf = (id: string) => rowIndexOf(now().messages ?? [], id);

  function scrollTo(index: number): void {
    const { isPast } = now().room;
    restsAt = Date.now() + ARRIVAL_MS;
    if (isPast) {
      // With little below the message the list does not move, and must all the same stay when the newest ones join it.
      store.set((held) => ({ ...held, isAway: true }));
      later(loadNewer, ARRIVAL_MS);
    }
    const animated = index < GLIDE_ROWS && !isPast && !reduceMotion();
    try {
      list?.scrollToIndex({ index, viewPosition: 0.5, animated });
    } catch {
      // The list has changed meanwhile and holds no such row.
    }
  }

  function loadNewer(): void {
    const { room, messages } = now();
    if (!room.isPast || offset > NEAR_END || Date.now() < restsAt) return;
    // What was loaded before may still be joining.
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
    await room.showAround(since).catch(() => {});
    const lookAgain = ([wait, ...waits]: number[]) => {
      if (wait === undefined) return giveUp();
      later(() => {
        // Unless the user went elsewhere meanwhile.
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

    /** The list is so far from its newest end. */
    moved(to: number): void {
      offset = to;
      loadNewer();
      const { room } = now();
      const isAway = offset > AWAY || room.isPast;
      const isFar = offset > FAR || room.isPast;
      store.set((held) => {
        // In a part far back the newest is not at hand; nothing that follows there is new.
        // The room's own newest: what is still joining the list after a jump is not new either.
        const newest = room.isPast ? '' : (room.messages?.[0]?.id ?? '');
        const leftAt = isAway ? (held.leftAt ?? newest) : null;
        const isSame = leftAt === held.leftAt && isAway === held.isAway && isFar === held.isFar;
        return isSame ? held : { leftAt, isAway, isFar };
      });
    },

    /** The properties of the list. */
    list: {
      ref(mounted: ListHandle | null): void {
        list = mounted;
        // Each list begins at its newest end.
        offset = 0;
      },

      /** The row was never drawn, so the list does not know where it is: goes near it, then there. */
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

/** How many messages of others came since the user scrolled away. */
export function newSince(messages: readonly Message[], leftAt: string | null, myId: string): number {
  const index = leftAt ? messages.findIndex(({ id }) => id === leftAt) : 0;
  return messages.slice(0, Math.max(0, index)).filter(({ kind, sender_id }) => kind !== 'system' && sender_id !== myId)
    .length;
}
