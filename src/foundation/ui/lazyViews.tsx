/** Loads what a feature draws when it is first shown: the app starts with the first screens alone. */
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

/** In place of a whole screen. */
export function WaitingScreen({ failed, retry }: WaitingProps) {
  // What is at hand loads so fast that a spinner would only flash.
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

/** In place of a part of a screen, such as a bubble, or of a sheet that is still closed. */
export const NothingYet = () => null;

type PropsOf<M, Name extends keyof M> = M[Name] extends ComponentType<infer Props> ? Props : never;
type ViewOf<M, Name extends keyof M> = M[Name] extends ComponentType<infer Props> ? ComponentType<Props> : never;

const idle = (work: () => void) => (globalThis.requestIdleCallback ?? ((later) => setTimeout(later, 200)))(work);
const ahead: (() => Promise<unknown>)[] = [];

/** Loads what is wanted soon, one feature after the other, whenever the app has nothing else to do. */
export function loadViewsAhead(): void {
  const load = ahead.shift();
  if (load) idle(() => load().finally(loadViewsAhead));
}

/**
 * `load` imports the feature's `ui.ts`: `const walletView = lazyViews(() => import('./ui'))`. Gives a function that makes a
 * component of each name that is exported there. Once loaded, it draws in the very first frame. `ahead`: people open it
 * so often that it is loaded before they do.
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
  // A failed preload isn't shown: opening the view later tries again.
  const startAhead = () => start().then(() => state.set((now) => (now.failed ? { failed: false } : now)));
  if (options?.ahead) ahead.push(startAhead);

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

/** For `hosts` and `services`: a sheet is mounted, and so loaded, when its store first holds something. */
export function onceOpened<T>(store: Store<T>, Sheet: ComponentType): FunctionComponent {
  return function SheetHost() {
    const isOpen = store.use((held) => !!held);
    const [wasOpen, setOpened] = useState(isOpen);
    if (isOpen && !wasOpen) setOpened(true);
    return wasOpen ? <Sheet /> : null;
  };
}

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    padding: 24,
    backgroundColor: colors.ground,
  },
});
