import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { MessageBubble } from '@/bubbles/Bubble';
import { BubbleColorContext, useBubbleColor } from '@/bubbles/bubbleColours';
import type { BubbleProps } from '@/bubbles/slots';
import { skipFocus } from '@/foundation/ui/sheets/browserHelp';
import { layoutDirection } from '@/platform/layoutDirection';

/** Maximum height as a fraction of the screen, so that the menu fits below a large bubble. */
const MOST = 0.3;
/** Smallest scale. Larger bubbles are cut off instead of shrinking further. */
const SMALLEST = 0.6;

interface LiftedBubbleProps {
  bubble: BubbleProps;
  /** Height of the bubble's row in the list. */
  height: number;
}

/** A copy of a bubble as it looks in the list, without any interaction. */
export function LiftedBubble({ bubble, height }: LiftedBubbleProps) {
  const colour = useBubbleColor(bubble.message.conversation_id);
  const most = MOST * useWindowDimensions().height;
  const scale = Math.min(1, Math.max(SMALLEST, most / height));
  const isRight = bubble.mine !== layoutDirection.isRightToLeft();
  return (
    <View ref={skipFocus} aria-hidden style={[styles.frame, { height: Math.min(most, height * scale) }]}>
      <View style={{ transformOrigin: isRight ? 'right top' : 'left top', transform: [{ scale }] }}>
        <BubbleColorContext value={colour}>
          <MessageBubble {...bubble} />
        </BubbleColorContext>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ frame: { overflow: 'hidden', paddingHorizontal: 10, pointerEvents: 'none' } });
