/** Upload progress by message. Kept apart from the messages, so that a moving progress bar rerenders nothing else. */
import { createStore } from '@/foundation/stores/store';

type Progress = Readonly<Record<string, number>>;
const progress = createStore<Progress>({});

export const uploadProgress = (id: string): number | undefined => progress.get()[id];

export function setUploadProgress(id: string, done: number): void {
  if (progress.get()[id] !== done) progress.set((all) => ({ ...all, [id]: done }));
}

export function clearUploadProgress(id: string): void {
  if (!(id in progress.get())) return;
  progress.set(({ [id]: _, ...others }) => others);
}

export const useUploadProgress = (id?: string | null): number | undefined =>
  progress.use((all) => (id ? all[id] : undefined));
