/**
 * What the rows of long lists are made of. In the browser each part costs a fraction of the usual one, because it knows no
 * more than rows need: only a `Box` can be measured, and only a `RowTap` touched.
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
  /** One that is made once is also read only once. */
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
  /** False for what keeps its size whatever the phone's text size. */
  allowFontScaling?: boolean;
}

export interface RowTapProps extends PartProps<ViewStyle>, Pick<PressableProps, 'accessibilityHint' | 'onPress'> {
  onLongPress: () => void;
  /** Goes with `style` while a finger is on it. */
  pressedStyle?: StyleProp<ViewStyle>;
}

export const Box: ComponentType<BoxProps> = View;
export const Words: ComponentType<WordsProps> = Text;
/** A piece of a text that looks different. */
export const Run: ComponentType<RunProps> = Text;

export const RowTap = ({ style, pressedStyle, ...props }: RowTapProps) => (
  <Tap
    delayLongPress={LONG_PRESS_MS}
    {...props}
    style={pressedStyle ? ({ pressed }) => (pressed ? [style, pressedStyle] : style) : style}
  />
);
