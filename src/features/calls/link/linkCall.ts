/** A call that people join by its link: asks to be let in, waits for the host, and keeps the pass to the room. */
import { logFailure } from '@/foundation/errors';
import { createStore } from '@/foundation/stores/store';
import { type CallLinkInfo, callLinkInfo } from '@/messaging/chatService';
import { openChannel } from '@/messaging/live/liveChannel';
import { type CallPass, limitRefusal, linkToken } from '../passes';
import { joinRefusal, linkRoomName, requestAdmission, roomAccess } from '../room';
import { forgetCallChoices } from '../room/choices';

const WATCH_MS = 5000;
const RETRIES = 2;
const RETRY_MS = 700;

/** What is said before joining, by the names of the texts. */
type LinkNotice = 'callFailed' | 'callFull' | 'callLimitReached' | 'callEndedAlone';

interface LinkCallState {
  /** Null when no link has this code; undefined while it is looked up. */
  info: CallLinkInfo | null | undefined;
  isInfoLost: boolean;
  isJoining: boolean;
  /** How the host's side answered: "waiting", "denied", "locked", "removed" or "ended". */
  lobby: string | null;
  pass: CallPass | null;
  isReconnecting: boolean;
  notice: LinkNotice | null;
}

const START: LinkCallState = {
  info: undefined,
  isInfoLost: false,
  isJoining: false,
  lobby: null,
  pass: null,
  isReconnecting: false,
  notice: null,
};

export type LinkCall = ReturnType<typeof createLinkCall>;

export function createLinkCall(code: string) {
  const room = linkRoomName(code);
  const state = createStore(START);
  const change = (part: Partial<LinkCallState>) => state.set((old) => ({ ...old, ...part }));

  /** Counts attempts to join. Leaving starts a new one, so that a late answer can't open the microphone. */
  let wish = 0;
  let retries = 0;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let stopWaiting = () => {};

  function forget() {
    wish += 1;
    clearTimeout(retryTimer);
    stopWaiting();
  }

  function leave(part: Partial<LinkCallState> = {}) {
    forget();
    // Who joins the next time begins anew.
    if (!part.isReconnecting) forgetCallChoices(room);
    change({ isJoining: false, isReconnecting: false, lobby: null, pass: null, notice: null, ...part });
  }

  function enterLobby(word: string) {
    leave({ lobby: word });
    if (word === 'waiting') wait();
  }

  async function fetchPass() {
    const own = wish;
    try {
      const pass = await linkToken(code);
      if (own !== wish) return;
      forget();
      change({ pass, lobby: null, isJoining: false, isReconnecting: false });
    } catch (error) {
      const limit = await limitRefusal(error);
      const refusal = await joinRefusal(error);
      if (own !== wish) return;
      if (limit) leave({ notice: limit.kind === 'call_full' ? 'callFull' : 'callLimitReached' });
      else if (refusal === 'other') leave({ notice: 'callFailed' });
      else enterLobby(refusal === 'none' ? 'waiting' : refusal);
    }
  }

  /** Checks again and again whether the host lets the user in. */
  function wait() {
    let isChecking = false;
    const own = wish;
    async function check() {
      if (isChecking) return;
      isChecking = true;
      try {
        const { banned, ended, admission } = await roomAccess(room);
        // The host's list forgot this person, such as when the call began anew.
        const answer = banned ? 'removed' : ended ? 'ended' : (admission ?? (await requestAdmission(room)));
        if (own !== wish) return;
        if (answer === 'admitted') await fetchPass();
        else if (answer !== 'waiting') enterLobby(answer);
      } catch {
        // The next check comes soon.
      } finally {
        isChecking = false;
      }
    }
    const { close } = openChannel(`admission-${room}`, {
      rows: [{ table: 'call_admissions', event: '*', filter: `room=eq.${room}`, onRow: check }],
    });
    const timer = setInterval(check, WATCH_MS);
    stopWaiting = () => {
      close();
      clearInterval(timer);
    };
  }

  return {
    state,
    room,

    async load() {
      change({ isInfoLost: false });
      try {
        change({ info: await callLinkInfo(code) });
      } catch (error) {
        logFailure('Looking up a call link', error);
        change({ isInfoLost: true });
      }
    },

    async join() {
      leave({ isJoining: true });
      retries = 0;
      const own = wish;
      try {
        const answer = await requestAdmission(room);
        if (own !== wish) return;
        if (answer === 'admitted') await fetchPass();
        else enterLobby(answer);
      } catch (error) {
        if (own !== wish) return;
        if (String((error as Error | null)?.message).includes('removed')) enterLobby('removed');
        else leave({ notice: 'callFailed' });
      }
    },

    /** Also gives up a wait, and a pass that is on its way. */
    leave,

    onConnected() {
      retries = 0;
      change({ isReconnecting: false });
    },
    onRoomFailed() {
      if (retries === RETRIES) return leave({ notice: 'callFailed' });
      retries += 1;
      leave({ isReconnecting: true });
      retryTimer = setTimeout(fetchPass, RETRY_MS * retries);
    },
    onKicked(reason: 'removed' | 'ended', isTimeUp: boolean) {
      if (reason === 'ended' && isTimeUp) leave({ notice: 'callLimitReached' });
      else leave({ lobby: reason });
    },
  };
}
