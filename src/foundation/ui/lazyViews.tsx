/** Loads a feature's components on first use, so that the app starts with its first screens alone. */
import { type ComponentType, type FunctionComponent, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { scripts } from '@/platform/scripts';
import { logFailure } from '../errors';
import { createStore, type Store } from '../stores/store';
import { onNetworkBack } from '../timing/networkBack';
import { LoadError } from './LoadError';
import { colors } from './theme';

const SPINNER_AFTER_MS = 300;

export interface WaitingProps {
  failed: boolean;
  retry: () => void;
}

/** Shown in place of a whole screen. */
export function WaitingScreen({ failed, retry }: WaitingProps) {
  // Delays the spinner: scripts that are already on the device load so fast that it would only flash.
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setLate, SPINNER_AFTER_MS, true);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View style={styles.screen}>
      {failed ? <LoadError onRetry={retry} /> : isLate && <ActivityIndicator color={colors.primary} />}
    </View>
  );
}

/** Shown in place of a part of a screen, or of a sheet that is still closed. */
export const NothingYet = () => null;

/** Shown in place of the card in a message bubble, which would otherwise shrink to the message's time and then jump. */
export const CardYet = () => <View style={styles.card} />;

type PropsOf<M, Name extends keyof M> = M[Name] extends ComponentType<infer Props> ? Props : never;
type ViewOf<M, Name extends keyof M> = M[Name] extends ComponentType<infer Props> ? ComponentType<Props> : never;

const idle = (work: () => void) => (globalThis.requestIdleCallback ?? ((later) => setTimeout(later, 200)))(work);
const preloadQueue: (() => Promise<unknown>)[] = [];

/** Preloads often used features, one after the other, whenever the app is idle. */
export function preloadViews(): void {
  const load = preloadQueue.shift();
  if (load) idle(() => load().finally(preloadViews));
}

/**
 * `load` imports the feature's `ui.ts`: `const walletView = lazyViews(() => import('./ui'))`. Returns a function that
 * gives a component for each name exported there. Once loaded, the component renders in the very first frame.
 * `ahead`: preloads the feature, because users open it often.
 */
export function lazyViews<M extends object>(load: () => Promise<M>, options?: { ahead?: boolean }) {
  const state = createStore<{ ui?: M; failed: boolean }>({ failed: false });
  let loading: Promise<void> | undefined;

  function start(): Promise<void> {
    loading ??= scripts
      .ready()
      .then(load)
      .then(
        (ui) => state.set({ ui, failed: false }),
        (error) => {
          logFailure('Loading a part of the app', error);
          loading = undefined;
          state.set({ failed: true });
          scripts.lookForNewBuild();
        },
      );
    return loading;
  }
  function retry() {
    state.set({ failed: false });
    start();
  }
  // A failed preload is not shown. Opening the view tries again.
  const startAhead = () => start().then(() => state.set((now) => (now.failed ? { failed: false } : now)));
  if (options?.ahead) preloadQueue.push(startAhead);

  return function view<Name extends keyof M>(
    name: Name,
    Waiting: ComponentType<WaitingProps & PropsOf<M, Name>> = WaitingScreen,
  ): ViewOf<M, Name> {
    function LazyView(props: object) {
      const { ui, failed } = state.use();
      useEffect(() => {
        if (!ui && !failed) start();
      }, [ui, failed]);
      useEffect(() => (failed ? onNetworkBack(retry) : undefined), [failed]);
      if (!ui) {
        const state = { ...props, failed, retry } as WaitingProps & PropsOf<M, Name>;
        return <Waiting {...state} />;
      }
      const Loaded = ui[name] as ComponentType<object>;
      return <Loaded {...props} />;
    }
    LazyView.displayName = `Lazy${String(name)}`;
    return LazyView as ViewOf<M, Name>;
  };
}

/** For `hosts` and `services`: mounts a sheet, and so loads it, when its store first holds a value. */
export function onceOpened<T>(store: Store<T>, Sheet: ComponentType): FunctionComponent {
  return function SheetHost() {
    const isOpen = store.use((held) => !!held);
    const [wasOpen, setOpened] = useState(isOpen);
    if (isOpen && !wasOpen) setOpened(true);
    return wasOpen ? <Sheet /> : null;
  };
}

const styles = StyleSheet.create({
  card: { width: 250, maxWidth: '100%', height: 70 },
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    padding: 24,
    backgroundColor: colors.ground,
  },
});
