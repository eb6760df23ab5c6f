/** Reports who has opened the view-once messages that the user sent to an open chat. */
import { type LiveChannel, openChannel } from '../live/liveChannel';
import { isSettled } from '../mergeMessages';
import type { Message, ViewOnceOpen } from '../types';

/** The live feed accepts filters with at most this many ids. */
const MAX_WATCHED = 100;
const OPEN_AFTER_MS = 1000;

interface Opens {
  receive(row: ViewOnceOpen, gone: boolean): void;
  reload(messageIds: string[]): void;
}

export function followViewOnce(conv: string, uid: string, opens: Opens) {
  let watched = '';
  let channel: LiveChannel | undefined;
  let opening: ReturnType<typeof setTimeout> | undefined;

  function open(ids: string[]) {
    const reload = () => opens.reload(ids);
    channel = openChannel(`once-${conv}`, {
      rows: [
        {
          table: 'view_once_opens',
          event: 'INSERT',
          filter: `message_id=in.(${ids})`,
          onRow: (row) => opens.receive(row as ViewOnceOpen, false),
        },
      ],
      onJoined: reload,
      onRowsFlow: reload,
    });
  }

  function close() {
    clearTimeout(opening);
    channel?.close();
    channel = undefined;
  }

  return {
    messagesChanged(list: readonly Message[]) {
      const own = list.filter((message) => message.view_once && message.sender_id === uid && isSettled(message));
      const ids = own
        .slice(0, MAX_WATCHED)
        .map(({ id }) => id)
        .sort();
      if (`${ids}` === watched) return;
      watched = `${ids}`;
      close();
      if (ids.length) opening = setTimeout(open, OPEN_AFTER_MS, ids);
    },
    close,
  };
}
