import type { RoundRecorder } from '@/features/capture';
import { createStore, type Store } from '@/foundation/stores/store';
import type { ComposerCore } from './composerCore';

/** State of a recording while the record button is pressed. */
export interface Held {
  ms: number;
  /** How far the finger has slid towards cancelling and towards locking, in points. */
  slid: { back: number; up: number };
}

const NO_ROUND = createStore({ phase: 'idle' } as ReturnType<RoundRecorder['view']['get']>);

/**
 * `held` is set while the record button is pressed. `alone` names a locked or finished recording, which replaces the
 * text field.
 */
export function useRecording({ voice, round }: ComposerCore): {
  held: Store<Held> | null;
  alone: 'voice' | 'round' | null;
} {
  const mode = voice.view.use((view) => view.mode);
  const { view } = round.use() ?? { view: NO_ROUND };
  const phase = view.use((shown) => shown.phase);
  if (phase === 'starting' || phase === 'hold') return { held: view as unknown as Store<Held>, alone: null };
  if (phase !== 'idle') return { held: null, alone: 'round' };
  if (mode === 'hold') return { held: voice.view as unknown as Store<Held>, alone: null };
  return { held: null, alone: mode === 'idle' ? null : 'voice' };
}
