/** React Native's view manager: records what is drawn, finds it again as users do, and taps and types. */
interface View {
  tag: number;
  type: string;
  props: Record<string, unknown>;
  children: View[];
  /** What React knows the view by, in events. */
  instance: { memoizedProps?: Record<string, unknown> };
}

const SIZE = { x: 0, y: 0, width: 320, height: 640 };
const INSETS = { top: 24, left: 0, right: 0, bottom: 48 };

const roots = new Map<number, View[]>();
let sendEvent: (instance: object, name: string, data: object) => void;

const clone = (view: View, props: object | null = null, children = [...view.children]): View => ({
  ...view,
  props: { ...view.props, ...props },
  children,
});

export const viewManager = {
  createNode(tag: number, type: string, _root: number, props: View['props'], instance: View['instance']): View {
    // The safe area's provider draws nothing before it knows its size.
    if (type === 'RNCSafeAreaProvider')
      setTimeout(() => sendEvent(instance, 'topInsetsChange', { insets: INSETS, frame: SIZE }));
    return { tag, type, props: { ...props }, children: [], instance };
  },
  cloneNode: (view: View) => clone(view),
  cloneNodeWithNewProps: (view: View, props: object) => clone(view, props),
  cloneNodeWithNewChildren: (view: View) => clone(view, null, []),
  cloneNodeWithNewChildrenAndProps: (view: View, props: object) => clone(view, props, []),
  appendChild(parent: View, child: View) {
    parent.children.push(child);
    return parent;
  },
  createChildSet: (): View[] => [],
  appendChildToSet: (set: View[], child: View) => void set.push(child),
  completeRoot: (root: number, views: View[]) => void roots.set(root, views),
  registerEventHandler(handler: typeof sendEvent) {
    sendEvent = handler;
  },
  measure: (_view: View, done: (...place: number[]) => void) => done(0, 0, SIZE.width, SIZE.height, 0, 0),
  measureInWindow: (_view: View, done: (...place: number[]) => void) => done(0, 0, SIZE.width, SIZE.height),
  measureLayout: (_view: View, _to: View, _failed: () => void, done: (...place: number[]) => void) =>
    done(0, 0, SIZE.width, SIZE.height),
  getBoundingClientRect: () => [0, 0, SIZE.width, SIZE.height],
  setNativeProps() {},
  dispatchCommand() {},
  sendAccessibilityEvent() {},
  setIsJSResponder() {},
  configureNextLayoutAnimation() {},
  unstable_getCurrentEventPriority: () => 16,
  unstable_DefaultEventPriority: 16,
  unstable_DiscreteEventPriority: 2,
};

/** Each view with those that contain it, the innermost first. */
function* views(list = [...roots.values()].flat(), above: View[] = []): Generator<[View, ...View[]]> {
  for (const view of list) {
    const path: [View, ...View[]] = [view, ...above];
    yield path;
    yield* views(view.children, path);
  }
}

const textIn = (view: View): string =>
  view.type === 'RCTRawText' ? String(view.props.text ?? '') : view.children.map(textIn).join('');

function nameOf(view: View): string {
  const { accessibilityLabel, placeholder } = view.props;
  return String(accessibilityLabel ?? (view.type === 'RCTText' ? textIn(view) : (placeholder ?? '')));
}

/** All texts and labels on the screen. */
export const texts = (): string[] => [...views()].map(([view]) => nameOf(view)).filter(Boolean);

/** The last one, because a new screen lies above the others. */
export const find = (name: string | RegExp, isWanted: (view: View) => boolean = () => true) =>
  [...views()].findLast(
    ([view]) => (typeof name === 'string' ? nameOf(view) === name : name.test(nameOf(view))) && isWanted(view),
  );

const isEnabled = ({ props }: View) => !(props.accessibilityState as { disabled?: boolean } | undefined)?.disabled;

/** Taps lie a second apart, because the app ignores the second half of a double tap. */
let taps = 0;

/** Returns whether there was something to tap. */
export function tap(name: string | RegExp): boolean {
  const target = find(name, isEnabled)?.find(({ instance }) => instance.memoizedProps?.onClick);
  if (target) {
    taps += 1;
    sendEvent(target.instance, 'topClick', { target: target.tag, timestamp: 1000 * taps });
  }
  return !!target;
}

const fieldNamed = (name: string) => find(name, (view) => view.type === 'AndroidTextInput')?.[0];

/** The text in a field, if there is such a field. */
export const written = (name: string) => fieldNamed(name)?.props.text ?? '';

export function type(name: string, text: string): boolean {
  const field = fieldNamed(name);
  if (field) sendEvent(field.instance, 'topChange', { text, eventCount: 1, target: field.tag });
  return !!field;
}
