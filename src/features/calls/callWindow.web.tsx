/**
 * Shows a call in its screen, or above the other screens while it is minimised. Each call renders into an element of its
 * own, which moves between the two, so that nothing of the call starts anew.
 */
import { router } from 'expo-router';
import { Fragment, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { StyleSheet, View } from 'react-native';
import { goBack } from '@/foundation/links/goBack';
import { createStore } from '@/foundation/stores/store';
import { FrontScreen } from '@/foundation/ui/AppWindow';
import { tabMemory } from '@/platform/tabMemory';
import { useSession } from '@/session/SessionProvider';
import { activeCallId, useActiveCallId } from './activeCall';
import type { CallPlaceProps } from './callPlace';
import type { CallParams } from './callSession';
import { SmallPicture } from './room/SmallPicture';
import { SecondCallBanner } from './SecondCallBanner';

interface Held extends CallPlaceProps {
  element: HTMLElement;
  isSmall: boolean;
}

const held = createStore<readonly Held[]>([]);
const change = (element: HTMLElement, news: Partial<Held>) =>
  held.set((all) => all.map((call) => (call.element === element ? { ...call, ...news } : call)));
const remove = (element: HTMLElement) => held.set((all) => all.filter((call) => call.element !== element));
/** A call that has ended still says why in its small window, but doesn't open again. */
const isRunning = ({ id }: CallParams) => id === activeCallId();

let made = 0;

function newElement(): HTMLElement {
  const element = document.createElement('div');
  element.id = `call-${++made}`;
  element.style.cssText = 'position: absolute; inset: 0; display: flex; flex-direction: column; overflow: hidden';
  return element;
}

function useInside(element: HTMLElement) {
  const place = useRef<View>(null);
  useLayoutEffect(() => {
    (place.current as unknown as HTMLElement).append(element);
    // Browsers pause videos that move to another place in the page.
    for (const video of element.querySelectorAll('video')) video.play().catch(() => {});
  }, [element]);
  return place;
}

export function CallPlace(props: CallPlaceProps) {
  const [element] = useState(
    () =>
      held.get().find(({ params, isSmall }) => isSmall && params.id === props.params.id && isRunning(params))
        ?.element ?? newElement(),
  );
  const place = useInside(element);
  useLayoutEffect(() => {
    change(element, { isSmall: false });
    return () => held.set((all) => all.filter((call) => call.element !== element || call.isSmall));
  }, [element]);
  useLayoutEffect(() => {
    if (held.get().some((call) => call.element === element)) change(element, props);
    else held.set((all) => [...all, { ...props, element, isSmall: false }]);
  });
  return <View ref={place} style={StyleSheet.absoluteFill} />;
}

const openScreen = (params: CallParams) =>
  router.push({ pathname: '/call/[id]', params: { ...params, id: String(params.id) } });

/** Opens the minimised call of this chat again. Returns false if there is none. */
export function reopenCall(conv: string): boolean {
  const call = held.get().find(({ isSmall, params }) => isSmall && params.conv === conv && isRunning(params));
  if (call) openScreen(call.params);
  return !!call;
}

const NAME = 'smallCall';

/** False in a duplicated or restored tab. They have the same memory, but the user didn't go back to the call. */
const isReloaded = () => {
  const [loading] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return loading?.type === 'reload';
};

/** A minimised call isn't in the URL, so reloading the page would leave it. This opens its screen again, which rejoins. */
function useRemembered(small: CallParams | undefined) {
  const uid = useSession().user?.id;
  useEffect(() => {
    const { owner, ...params } = JSON.parse(tabMemory.read(NAME) ?? '{}');
    if (owner && owner === uid && isReloaded()) openScreen(params);
    return () => tabMemory.write(NAME, null);
  }, [uid]);
  useEffect(
    () => tabMemory.write(NAME, small ? JSON.stringify({ ...small, joined: '1', owner: uid }) : null),
    [small, uid],
  );
}

export function CallHost() {
  const calls = held.use();
  // Another call may have replaced the minimised one, whose window still says that it ended.
  const active = useActiveCallId();
  useRemembered(calls.find(({ isSmall, params }) => isSmall && params.id === active)?.params);
  // A minimised call has no screen that closes when the user signs out.
  useEffect(() => () => held.set((all) => all.filter(({ isSmall }) => !isSmall)), []);
  return calls.map((call) => {
    const { element, isSmall, render } = call;
    const isFocused = call.isFocused && !isSmall;
    const shrink = () => {
      change(element, { isSmall: true });
      goBack();
    };
    return (
      // Without the key, a call would start anew when the one before it in the list is removed.
      <Fragment key={element.id}>
        {createPortal(
          <FrontScreen isShown={isFocused}>
            {render({ isFocused, isSmall, shrink, close: () => remove(element) })}
          </FrontScreen>,
          element,
        )}
        {isSmall && <SmallWindow {...call} />}
      </Fragment>
    );
  });
}

function SmallWindow({ element, label, params }: Held) {
  const place = useInside(element);
  return (
    <View style={styles.above}>
      <SmallPicture label={label} onPress={() => isRunning(params) && openScreen(params)}>
        <View ref={place} style={styles.inside} />
      </SmallPicture>
      <SecondCallBanner callId={null} />
    </View>
  );
}

const styles = StyleSheet.create({
  above: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  // The whole window is one button.
  inside: { flex: 1, pointerEvents: 'none' },
});
