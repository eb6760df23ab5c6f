import { useEffect, useRef, useState } from 'react';
import { useI18n } from '@/i18n/engine';
import { failureText, say } from './parts';

/**
 * Runs an admin's actions: one at a time per ID, different IDs in parallel. The page reloads after every action, also
 * after a failed one, because the action may have worked and only its response was lost. The buttons stay busy until
 * then. `textOf` formats errors.
 */
export function useActions(load: () => Promise<unknown>, textOf?: (error: unknown) => string) {
  const { t } = useI18n();
  // The filter, and with it `load`, may have changed by the time an action ends.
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
  /** Resolves to whether the action worked. After a failure it has already shown an alert. */
  const run = async (id: string, action: () => Promise<unknown>): Promise<boolean> => {
    if (running.current.has(id)) return false;
    mark(id, true);
    let worked = true;
    try {
      await action();
    } catch (error) {
      worked = false;
      say(textOf ? textOf(error) : failureText(error, t));
    }
    await latest.current();
    mark(id, false);
    return worked;
  };
  return { busy, run };
}
