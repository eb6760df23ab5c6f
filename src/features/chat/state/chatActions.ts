/** Actions in an open chat that several parts of its screen need. */

import { attempt, showAlert } from '@/foundation/alerts';
import { setChatPrefs, setDisappearing } from '@/messaging/chatService';
import { refresh } from '@/messaging/list/chatList';
import { messageInfo, myScheduled, pinMessage, unpinMessage } from '@/messaging/messageService';
import { oneAtATime } from '@/messaging/room/oneAtATime';
import { provided } from '@/shell/provided';
import type { ListPlace } from '../list/place';
import { changeDetails } from './changeDetails';
import type { ChatActions, OpenChat } from './chatState';

export type ChatFacts = Omit<OpenChat, keyof ChatActions>;

/** `now` returns the current state of the chat. */
export function createChatActions(now: () => ChatFacts, { jumpTo, showNewest }: ListPlace): ChatActions {
  const hold: ChatActions['hold'] = (values) => now().state.set((held) => ({ ...held, ...values }));

  return {
    hold,
    jumpTo,
    showNewest,

    toggleSelect({ id, kind }) {
      if (kind === 'system') return;
      const { selectedIds } = now().state.get();
      const others = selectedIds.filter((other) => other !== id);
      hold({ selectedIds: others.length < selectedIds.length ? others : [...others, id] });
    },

    call(video) {
      const { conv, title, t } = now();
      provided.placeCall?.(conv, video, title, t).catch(() => showAlert('', t.callFailed));
    },

    async setMute(until) {
      const { conv, myId } = now();
      if (await changeDetails(now(), () => setChatPrefs(conv, myId, { muted_until: until }))) refresh();
    },

    async changeDisappearing(secs) {
      await changeDetails(now(), () => setDisappearing(now().conv, secs));
    },

    async doPin({ id }, secs) {
      await attempt(now().t, () => pinMessage(id, secs));
    },

    async doUnpin({ id }) {
      const { room, t } = now();
      const pin = room.pins.find(({ message_id }) => message_id === id);
      room.setPins((pins) => pins.filter(({ message_id }) => message_id !== id));
      if ((await attempt(t, () => unpinMessage(id))) || !pin) return;
      room.setPins((pins) =>
        [...pins.filter(({ message_id }) => message_id !== id), pin].sort((a, b) =>
          a.pinned_at < b.pinned_at ? 1 : -1,
        ),
      );
    },

    async showInfo(m) {
      hold({ selectedIds: [], messageInfo: { m, rows: null } });
      const loaded = await messageInfo(m.id).then(
        (rows) => ({ rows }),
        () => ({ rows: [], failed: true }),
      );
      // The info sheet may be closed by now, or show another message.
      now().state.set((held) => (held.messageInfo?.m === m ? { ...held, messageInfo: { m, ...loaded } } : held));
    },

    // Of two parallel requests, the older response could arrive last and bring back a cancelled message.
    reloadScheduled: oneAtATime(async () => {
      const scheduledRows = await myScheduled(now().conv).catch(() => null);
      if (!scheduledRows) return;
      // One that another device has cancelled or sent can't be sent from its menu any more.
      const { scheduledItem } = now().state.get();
      const isGone = !!scheduledItem && !scheduledRows.some(({ id }) => id === scheduledItem.id);
      hold({ scheduledRows, ...(isGone && { scheduledItem: null }) });
    }),
  };
}
