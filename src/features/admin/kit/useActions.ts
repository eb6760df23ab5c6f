import { useEffect, useRef, useState } from 'react';
import { errorText } from '@/foundation/errors';
import { useI18n } from '@/i18n/engine';
import { say } from './parts';

/**
 * Runs what an admin decides: one thing at a time for each id, different ones side by side. The page is loaded again also
 * after a failure, since perhaps only the answer was lost; until then the buttons stay busy. `textOf` says what went wrong.
 */
export function useActions(load: () => Promise<unknown>, textOf?: (error: unknown) => string) {
  const { t } = useI18n();
  // The filter may have changed by the time that something ends.
  const latest = useRef(load);
  useEffect(() => {
    latest.current = load;
  });
  const running = useRef<ReadonlySet<string>>(new Set());
  const [busy, setBusy] = useState(running.current);
  const mark = (id: string, on: boolean) => {
    const next = new Set(running.current);
    if (on) next.add(id);
    else next.delete(id);
    running.current = next;
    setBusy(next);
  };
  /** Tells whether it worked; if not, the person was told. */
  const run = async (id: string, action: () => Promise<unknown>): Promise<boolean> => {
    if (running.current.has(id)) return false;
    mark(id, true);
    let worked = true;
    try {
      await action();
    } catch (error) {
      worked = false;
      say(textOf ? textOf(error) : t.admFailed(errorText(error)));
    }
    await latest.current();
    mark(id, false);
    return worked;
  };
  return { busy, run };
}
