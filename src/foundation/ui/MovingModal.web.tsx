import { useEffect } from 'react';
import { Modal, type ModalProps, StyleSheet, View, type ViewStyle } from 'react-native';
import { dropHeldClick } from './dropClick';
import { returnFocus } from './lastFocus';

/**
 * The browser stacks modals in the order in which their animations end, so one that opens during another's animation
 * would lie below it for the keyboard and the screen reader. Here the modal itself does not animate, only its
 * content, which brings its own background.
 */
export function MovingModal({ animationType = 'none', children, ...props }: ModalProps) {
  useEffect(dropHeldClick, []);
  // The library gives the focus back too, unless a field of the window had it before the window was ready.
  useEffect(() => () => void setTimeout(returnFocus, 50), []);
  return (
    <Modal {...props} transparent>
      <View style={[styles.content, animationType !== 'none' && styles[animationType]]}>{children}</View>
    </Modal>
  );
}

const arrival = { animationDuration: '250ms', animationTimingFunction: 'cubic-bezier(0.215, 0.61, 0.355, 1)' };
const styles = StyleSheet.create({
  content: { flex: 1 },
  fade: { ...arrival, animationKeyframes: { from: { opacity: 0 } } } as ViewStyle,
  slide: { ...arrival, animationKeyframes: { from: { transform: 'translateY(100%)' } } } as ViewStyle,
});
