import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, { cubicBezier } from 'react-native-reanimated';
import { reduceMotion } from '@/foundation/ui/motion';

export interface ArrivingProps {
  /** Delay in milliseconds. */
  after: number;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Pops its content in after a delay, like an incoming message. */
export const Arriving = ({ after, style, children }: ArrivingProps) => (
  <Animated.View style={[style, reduceMotion() ? null : { ...springing, animationDelay: after }]}>
    {children}
  </Animated.View>
);

const springing = {
  animationName: { from: { opacity: 0, transform: [{ scale: 0.5 }] } },
  animationDuration: 420,
  animationFillMode: 'backwards',
  animationTimingFunction: cubicBezier(0.3, 1.5, 0.6, 1),
} as const;
