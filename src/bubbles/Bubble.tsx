import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { useBubbleActions } from './bubbleActions';
import { Frame } from './Frame';
import { ROW, SELECTED } from './frameLook';
import { previewOf } from './previews';
import { ReactionPill } from './ReactionPill';
import { SwipeToReply } from './SwipeToReply';
import type { BubbleProps } from './slots';

export type { BubbleProps } from './slots';

/** One message of an open chat, whatever its kind. Rerenders only when one of its props changes. */
export const MessageBubble = memo(function MessageBubble(props: BubbleProps) {
  const { mine, reactions, selecting, checked } = props;
  const { t, lang } = useI18n();
  const actions = useBubbleActions(props);
  const spoken = spokenText(props, t, lang);
  return (
    <SwipeToReply
      ref={actions.row}
      enabled={canReply(props)}
      onReply={actions.reply}
      accessible
      role="group"
      aria-label={spoken}
      accessibilityHint={t.longPressHint}
      accessibilityActions={menuActions(t)}
      onAccessibilityAction={actions.openMenu}
      style={checked || props.selected ? chosen : styles.row}
    >
      <Frame {...props} actions={actions} />
      {!!reactions?.length && <ReactionPill reactions={reactions} mine={mine} onPress={actions.showReactions} />}
      {selecting && (
        // Covers the whole row, so that nothing inside the bubble reacts to taps.
        <Tap
          role="checkbox"
          aria-checked={!!checked}
          aria-label={spoken}
          delayLongPress={300}
          onLongPress={actions.hold}
          onPress={actions.select}
          style={styles.cover}
        />
      )}
    </SwipeToReply>
  );
});

/** Cached per language: a new array on each render would make React Native update the native view. */
const menuActionsOf = new WeakMap<Dictionary, { name: string; label: string }[]>();
function menuActions(t: Dictionary) {
  const made = menuActionsOf.get(t) ?? [{ name: 'longpress', label: t.messageOptions }];
  menuActionsOf.set(t, made);
  return made;
}

const canReply = ({ message, selecting, onSwipeReply }: BubbleProps): boolean =>
  !!onSwipeReply && !selecting && !message.pending && !message.failed && message.kind !== 'deleted';

function spokenText(props: BubbleProps, t: Dictionary, lang: string): string {
  const { message, mine, senderName } = props;
  const who = mine ? t.you : senderName;
  const words = previewOf(message, t, lang);
  const said = who ? labelled(who, words, lang) : words;
  return mine ? `${said}. ${statusText(props, t)}` : said;
}

function statusText({ message, read, delivered }: BubbleProps, t: Dictionary): string {
  if (message.failed) return t.statusFailed;
  if (message.pending) return t.statusSending;
  if (read) return t.statusRead;
  return delivered ? t.statusDelivered : t.statusSent;
}

const styles = StyleSheet.create({
  row: ROW,
  checked: SELECTED,
  cover: { position: 'absolute', top: 1.5, bottom: 1.5, start: 10, end: 10 },
});

const chosen = [styles.row, styles.checked];
