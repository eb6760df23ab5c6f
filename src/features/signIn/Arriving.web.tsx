import { StyleSheet, View, type ViewStyle } from 'react-native';
import { reduceMotion } from '@/foundation/ui/motion';
import type { ArrivingProps } from './Arriving';

/** Uses a CSS animation, so that the first screen doesn't have to load the animation library. */
export const Arriving = ({ after, style, children }: ArrivingProps) => (
  <View style={[style, reduceMotion() ? null : [styles.springing, { animationDelay: `${after}ms` } as ViewStyle]]}>
    {children}
  </View>
);

const styles = StyleSheet.create({
  springing: {
    animationKeyframes: { from: { opacity: 0, transform: 'scale(0.5)' } },
    animationDuration: '420ms',
    animationFillMode: 'backwards',
    animationTimingFunction: 'cubic-bezier(0.3,1.5,0.6,1)',
  } as ViewStyle,
});
