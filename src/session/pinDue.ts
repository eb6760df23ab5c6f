/** Whether the weekly check of the two-step PIN is due. Only in memory: each start of the app decides again. */
import { createStore } from '@/foundation/stores/store';

const due = createStore(false);

export const pinDue = due.get;
export const setPinDue = (value: boolean) => due.set(value);
export const usePinDue = () => due.use();
