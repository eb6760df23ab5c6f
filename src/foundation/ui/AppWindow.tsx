import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';
import type { ModalProps } from 'react-native';
import { createStore } from '../stores/store';
import { HideBackContext } from './kit/IconButton';
import { MovingModal } from './MovingModal';
import { nameWindow } from './windowName';

/** From the mildest to the strictest. */
const RULES = ['free', 'covered', 'hidden'] as const;
type WindowRule = (typeof RULES)[number];

/**
 * What the app lock and the PIN check do to modal windows. "covered": the lock screen covers open windows, which stay
 * with all that was typed in them, while new ones wait, because they would open on top. "hidden": all windows close,
 * since nothing covers them during a call on a locked app or the PIN check.
 */
const windowRule = createStore<WindowRule>('free');
const wanted = new Map<string, WindowRule>();

/** The strictest rule applies. */
export function ruleWindows(by: 'appLock' | 'pinCheck', rule: WindowRule): void {
  wanted.set(by, rule);
  const strictness = [...wanted.values()].map((one) => RULES.indexOf(one));
  windowRule.set(RULES[Math.max(...strictness)]!);
}

/** The screen that only its own windows may cover. */
const frontScreen = createStore<object | null>(null);
const ScreenContext = createContext<object | null>(null);

interface FrontScreenProps {
  isShown: boolean;
  children: ReactNode;
}

/**
 * For a screen that opens by itself, such as an incoming call. Windows lie above all screens and would cover it, so
 * those of other screens hide until it is gone.
 */
export function FrontScreen({ isShown, children }: FrontScreenProps) {
  const [screen] = useState(() => ({}));
  useLayoutEffect(() => {
    if (!isShown) return;
    frontScreen.set(screen);
    return () => frontScreen.set((now) => (now === screen ? null : now));
  }, [isShown, screen]);
  return <ScreenContext value={screen}>{children}</ScreenContext>;
}

/**
 * The modal window of a sheet, a viewer or a menu. Open while mounted, unless a call, the app lock or the PIN check
 * hides it.
 */
export function AppWindow({ children, ...props }: Omit<ModalProps, 'visible'>) {
  const rule = windowRule.use();
  const front = frontScreen.use();
  const isBehind = useContext(ScreenContext) !== front && front !== null;
  const [wasOpen, setWasOpen] = useState(rule === 'free');
  const isOpen = !isBehind && (rule === 'free' || (rule === 'covered' && wasOpen));
  if (isOpen !== wasOpen) setWasOpen(isOpen);
  return isOpen ? (
    <MovingModal ref={nameWindow} {...props}>
      {/* The page below may hide its back button beside its own menu, but a window always shows one. */}
      <HideBackContext value={false}>{children}</HideBackContext>
    </MovingModal>
  ) : null;
}
