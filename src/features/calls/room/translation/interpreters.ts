/**
 * Translates the user's speech into the languages of the others, with one connection per language that retries after
 * failures.
 */
import { type InterpreterLink, startInterpreter } from './interpreter';

const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 30_000;
const TRIES = 4;
const PARTIAL_MS = 350;

interface Interpreting {
  callId: string;
  microphone: MediaStreamTrack;
  targets: readonly string[];
  onText(target: string, text: string, isFinal: boolean): void;
  /** Called with false when translation has ended for this call. */
  onRunning(isRunning: boolean): void;
}

export interface Interpreters {
  pause(isPaused: boolean): void;
  stop(): void;
}

export function startInterpreters({ callId, microphone, targets, onText, onRunning }: Interpreting): Interpreters {
  const links = new Map<string, InterpreterLink>();
  const timers = new Set<ReturnType<typeof setTimeout>>();
  let isOver = false;
  let isPaused = false;

  function open(target: string, tries: number) {
    let failures = tries;
    let sentAt = 0;

    function tryAgain() {
      links.get(target)?.stop();
      links.delete(target);
      if (isOver) return;
      if (failures >= TRIES) {
        if (!links.size) onRunning(false);
        return;
      }
      const timer = setTimeout(
        () => {
          timers.delete(timer);
          open(target, failures + 1);
        },
        Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** failures),
      );
      timers.add(timer);
    }

    const handlers = {
      onText(text: string, isFinal: boolean) {
        const now = Date.now();
        if (isOver || (!isFinal && now - sentAt < PARTIAL_MS)) return;
        sentAt = now;
        onText(target, text, isFinal);
      },
      onError: tryAgain,
    };
    startInterpreter(callId, microphone, target, handlers).then(
      (link) => {
        if (isOver) return link.stop();
        failures = 0;
        links.set(target, link);
        link.pause(isPaused);
        onRunning(true);
      },
      (error) => {
        if (isOver) return;
        if (error?.message === 'unavailable') onRunning(false);
        else tryAgain();
      },
    );
  }
  for (const target of targets) open(target, 0);

  return {
    pause(paused) {
      isPaused = paused;
      for (const link of links.values()) link.pause(paused);
    },
    stop() {
      isOver = true;
      timers.forEach(clearTimeout);
      for (const link of links.values()) link.stop();
    },
  };
}
