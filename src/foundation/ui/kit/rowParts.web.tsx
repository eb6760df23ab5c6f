import { createElement, type KeyboardEvent, type MouseEvent, type PointerEvent, useState } from 'react';
// @ts-expect-error: only the browser has it, so the types don't know it.
import { type GestureResponderEvent, unstable_createElement, useLocaleContext } from 'react-native';
import { followPress, heldPress } from './heldPress';
import type { BoxProps, RowTapProps, RunProps, WordsProps } from './rowParts';
import { isStray } from './Tap';

// The phone's default layout. `:where` has no specificity, so every other style wins. Texts are not positioned,
// because each positioned element is a layer that the browser checks in every frame of a scrolling list.
const rules = `
:where(.row-box){display:flex;flex-direction:column;align-content:flex-start;flex-shrink:0;min-width:0;min-height:0;
box-sizing:border-box;position:relative;z-index:0;margin:0;padding:0;border:0 solid;background:none}
:where(.row-tap){cursor:pointer;touch-action:manipulation}
:where(.row-words){box-sizing:border-box;font:14px system-ui;color:black;text-align:start;
white-space:pre-wrap;overflow-wrap:break-word}
:where(.row-line){max-width:100%;overflow:hidden;text-overflow:ellipsis;white-space:nowrap;overflow-wrap:normal}
:where(.row-lines){display:-webkit-box;-webkit-box-orient:vertical;max-width:100%;overflow:clip;text-overflow:ellipsis}`;

const sheet = document.createElement('style');
sheet.textContent = rules;
document.head.append(sheet);

type Style = BoxProps['style'] | RunProps['style'];

interface Look {
  className: string;
  style?: object;
}

/** Cached by writing direction, which decides what `start` and `end` mean. */
const looks = { ltr: new WeakMap<object, Look>(), rtl: new WeakMap<object, Look>() };

function useLook(part: string, style: Style): Look {
  const writingDirection = useLocaleContext().direction === 'rtl' ? 'rtl' : 'ltr';
  if (!style) return { className: part };
  let look = looks[writingDirection].get(style as object);
  if (!look) {
    look = unstable_createElement('div', { style }, { writingDirection }).props as Look;
    looks[writingDirection].set(style as object, look);
  }
  return { className: `${part} ${look.className ?? ''}`, style: look.style };
}

type LayoutListener = NonNullable<BoxProps['onLayout']>;

const layoutListeners = new WeakMap<Element, LayoutListener>();
let observer: ResizeObserver | undefined;

/** The library's own `onLayout` measures all elements around a row, and that for each row. */
function reportLayout(entries: readonly ResizeObserverEntry[]): void {
  for (const { target } of entries) {
    const { offsetLeft: x, offsetTop: y, offsetWidth: width, offsetHeight: height } = target as HTMLElement;
    layoutListeners.get(target)?.({
      nativeEvent: { layout: { x, y, width, height } },
    } as Parameters<LayoutListener>[0]);
  }
}

const measured = (emit: LayoutListener) => (box: Element | null) => {
  if (!box) return;
  observer ??= new ResizeObserver(reportLayout);
  layoutListeners.set(box, emit);
  observer.observe(box);
  return () => observer!.unobserve(box);
};

export const Box = ({ style, onLayout, ...rest }: BoxProps) =>
  createElement('div', { ...rest, ...useLook('row-box', style), ref: onLayout && measured(onLayout) });

export const Run = ({ style, ...rest }: RunProps) => createElement('span', { ...rest, ...useLook('', style) });

export function Words({ style, numberOfLines, allowFontScaling: _, ...rest }: WordsProps) {
  const cut = numberOfLines ? (numberOfLines === 1 ? 'row-words row-line' : 'row-words row-lines') : 'row-words';
  const look = useLook(cut, style);
  if (numberOfLines && numberOfLines > 1) look.style = { ...look.style, WebkitLineClamp: numberOfLines };
  return createElement('div', { ...rest, ...look, dir: 'auto' });
}

/**
 * Whether the press belongs to this row. Pressable elements inside handle their own; links and texts get only clicks.
 */
const isOwn = ({ target, currentTarget }: PointerEvent): boolean =>
  (target as Element).closest('[tabindex]:not(span, [dir])') === currentTarget;

export function RowTap(props: RowTapProps & { onContextMenu?: (event: MouseEvent) => void }) {
  const { role, 'aria-label': label, style, pressedStyle, onPress, onLongPress, onContextMenu, children } = props;
  const [isPressed, setPressed] = useState(false);
  const isButton = role === 'button';
  const press = (event: MouseEvent | KeyboardEvent) => {
    const gesture = event as unknown as GestureResponderEvent;
    if (onPress && !isStray(setPressed, gesture)) onPress(gesture);
  };
  return createElement(
    isButton ? 'button' : 'div',
    {
      ...useLook('row-box row-tap', isPressed && pressedStyle ? [style, pressedStyle] : style),
      role,
      type: isButton ? role : undefined,
      'aria-label': label,
      'aria-description': props.accessibilityHint,
      'aria-haspopup': !isButton && onContextMenu ? 'menu' : undefined,
      tabIndex: 0,
      onPointerDown: (event: PointerEvent) => {
        if (isOwn(event)) followPress(event.nativeEvent, setPressed, onLongPress);
      },
      onClick: (event: MouseEvent) => {
        event.stopPropagation();
        if (heldPress.wasLong) event.preventDefault();
        else press(event);
      },
      onContextMenu: (event: MouseEvent) => {
        // The long press of this finger was already handled.
        if (heldPress.isFinger) event.preventDefault();
        onContextMenu?.(event);
      },
      // A browser turns Enter on a button into a click.
      onKeyDown: isButton
        ? undefined
        : (event: KeyboardEvent) => {
            if (event.key !== 'Enter' || event.target !== event.currentTarget) return;
            // A row that can only be held has nothing else to do.
            if (onPress) press(event);
            else onLongPress();
          },
    },
    children,
  );
}
