/** Shows who is typing or recording in an open chat, and sends the same about the user. */
import { openChannel } from '../live/liveChannel';

const LASTS_MS = 4500;
const LOOK_EVERY_MS = 1000;
const TYPING_EVERY_MS = 2500;
const RECORDING_EVERY_MS = 1500;

export interface Busy {
  typingIds: string[];
  recordingIds: string[];
}

export const NOBODY: Busy = { typingIds: [], recordingIds: [] };

/** `show` is called when a person starts or stops. */
export function openTyping(conv: string, uid: string, show: (busy: Busy) => void) {
  const marks = new Map<string, { until: number; records: boolean }>();
  let looking: ReturnType<typeof setTimeout> | undefined;
  let lastSent = { typing: 0, recording: 0 };

  const idsOf = (records: boolean) => [...marks].filter(([, mark]) => mark.records === records).map(([id]) => id);
  const emit = () => show({ typingIds: idsOf(false), recordingIds: idsOf(true) });

  function look() {
    looking = undefined;
    const now = Date.now();
    const past = [...marks].filter(([, { until }]) => until <= now);
    for (const [id] of past) marks.delete(id);
    if (past.length) emit();
    if (marks.size) looking = setTimeout(look, LOOK_EVERY_MS);
  }

  function onRow({ id, audio }: Record<string, unknown>) {
    if (typeof id !== 'string' || !id || id === uid) return;
    const records = !!audio;
    const isNews = marks.get(id)?.records !== records;
    marks.set(id, { until: Date.now() + LASTS_MS, records });
    if (isNews) emit();
    looking ??= setTimeout(look, LOOK_EVERY_MS);
  }

  const channel = openChannel(`chat:${conv}`, { onBroadcast: { event: 'typing', onRow } });

  return {
    sendTyping() {
      const now = Date.now();
      if (now - lastSent.typing < TYPING_EVERY_MS) return;
      if (channel.broadcast('typing', { id: uid })) lastSent = { ...lastSent, typing: now };
    },
    sendRecording() {
      const now = Date.now();
      if (now - lastSent.recording < RECORDING_EVERY_MS) return;
      if (channel.broadcast('typing', { id: uid, audio: true })) lastSent = { ...lastSent, recording: now };
    },
    /** Called when a message of this person arrives, which ends the indicator. */
    hasSent(id: string) {
      if (marks.delete(id)) emit();
    },
    close() {
      clearTimeout(looking);
      channel.close();
      marks.clear();
      show(NOBODY);
    },
  };
}
