/**
 * Building blocks for the rows of long lists. In the browser they cost a fraction of the usual components, because
 * they do only what rows need: only a `Box` reports its layout, and only a `RowTap` reacts to presses.
 */
import type { ComponentType, ReactNode } from 'react';
import {
  type PressableProps,
  type Role,
  type StyleProp,
  Text,
  type TextStyle,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native';
import { LONG_PRESS_MS } from './heldPress';
import { Tap } from './Tap';

interface PartProps<S> {
  /** The browser converts each style object only once, so reuse the same object. */
  style?: StyleProp<S>;
  role?: Role;
  'aria-label'?: string;
  'aria-hidden'?: boolean;
  children?: ReactNode;
}

export interface BoxProps extends PartProps<ViewStyle>, Pick<ViewProps, 'onLayout'> {}
export type RunProps = PartProps<TextStyle>;

export interface WordsProps extends RunProps {
  numberOfLines?: number;
  /** False for text that ignores the phone's text size. */
  allowFontScaling?: boolean;
}

export interface RowTapProps extends PartProps<ViewStyle>, Pick<PressableProps, 'accessibilityHint' | 'onPress'> {
  onLongPress: () => void;
  /** Added to `style` while the row is pressed. */
  pressedStyle?: StyleProp<ViewStyle>;
}

export const Box: ComponentType<BoxProps> = View;
export const Words: ComponentType<WordsProps> = Text;
/** A part of a text with its own style. */
export const Run: ComponentType<RunProps> = Text;

export const RowTap = ({ style, pressedStyle, ...props }: RowTapProps) => (
  <Tap
    delayLongPress={LONG_PRESS_MS}
    {...props}
    style={pressedStyle ? ({ pressed }) => (pressed ? [style, pressedStyle] : style) : style}
  />
);
