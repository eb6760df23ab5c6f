import { StyleSheet } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { SHADE } from './Badge';

interface SideArrowsProps {
  page: number;
  count: number;
  turnTo: (page: number) => void;
}

/** Arrows to the previous and next page, for the mouse only: keyboards have arrow keys, and fingers swipe. */
export const SideArrows = ({ page, count, turnTo }: SideArrowsProps) =>
  [page - 1, page + 1].map(
    (next) =>
      next >= 0 &&
      next < count && (
        <Tap
          key={next < page ? 'before' : 'after'}
          aria-hidden
          tabIndex={-1}
          onPress={() => turnTo(next)}
          style={({ pressed }) => [styles.arrow, next < page ? styles.before : styles.after, pressed && styles.pressed]}
        >
          <Icon name="chevron" size={30} color="#FFFFFF" />
        </Tap>
      ),
  );

const styles = StyleSheet.create({
  arrow: {
    position: 'absolute',
    top: '50%',
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: SHADE,
  },
  before: { start: 16, transform: [{ rotate: '180deg' }] },
  after: { end: 16 },
  pressed: { opacity: 0.6 },
});
