import { attempt, type FailureReason } from '../alerts';
import { useOneAtATime } from './useOneAtATime';

/** Like `useOneAtATime`, but also tells the user if the action failed, as `attempt` does. */
export function useAttempt(t: { actionFailed: string }) {
  const { busy, run } = useOneAtATime();
  return {
    busy,
    run: (action: () => Promise<unknown>, reason?: FailureReason) => run(() => attempt(t, action, reason)),
  };
}
