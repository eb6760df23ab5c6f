import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, TextInput, type TextStyle, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { limitedText } from '@/foundation/ui/limitedText';
import { useBack } from '@/foundation/ui/sheets/useBack';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { mayReply, mayShare, type StatusItem } from '../service';
import type { Actions } from './useStatusActions';

const REACTIONS = ['❤️', '😂', '👏'] as const;
const LONGEST = 2000;

interface ReplyRowProps {
  item: StatusItem;
  myId: string;
  actions: Actions;
  /** No sheet or alert covers the status. */
  isFree: boolean;
  onWriting: (writing: Writing) => void;
  onShare: () => void;
}

/** "begun": the field contains text but has no focus. */
export type Writing = 'nothing' | 'begun' | 'typing';

/** Replies, reactions and sharing for somebody else's status, as far as its poster allows them. */
export function ReplyRow(props: ReplyRowProps) {
  const { item, myId, actions, isFree, onWriting, onShare } = props;
  const { t, lang } = useI18n();
  const [text, setText] = useState('');
  const [isTyping, setTyping] = useState(false);
  const input = useRef<TextInput>(null);
  const isGroup = !!item.group_id;
  const hasField = !isGroup && mayReply(item, myId);
  // A text field that unmounts while focused does not emit a blur event.
  if (!hasField && isTyping) setTyping(false);
  const writing = !hasField ? 'nothing' : isTyping ? 'typing' : text ? 'begun' : 'nothing';
  useEffect(() => onWriting(writing), [onWriting, writing]);
  useBack(isFree && isTyping, () => input.current?.blur());

  const reply = () => {
    // The send key of the keyboard also works while the previous reply is being sent.
    if (!text.trim() || actions.isBusy) return;
    setText('');
    // If sending fails, the text returns to the field, unless the user has typed something new.
    actions.reply(item, text, () => setText((typed) => typed || text));
  };
  const react = (emoji: string) => {
    actions.react(item, emoji);
    if (!item.group_id) actions.reply(item, emoji);
  };
  const writes = hasField && !!text.trim();
  return (
    <View style={styles.row}>
      {!mayReply(item, myId) ? (
        <Text style={styles.off}>{smallText(lang, 'stRepliesOff')}</Text>
      ) : (
        <>
          {isGroup ? (
            <View style={styles.gap} />
          ) : (
            <TextInput
              ref={input}
              aria-label={t.replyToStatus}
              placeholder={t.replyToStatus}
              placeholderTextColor="rgba(255,255,255,0.75)"
              selectionColor={colors.gold}
              enterKeyHint="send"
              submitBehavior="blurAndSubmit"
              {...limitedText(LONGEST, text, setText, t)}
              onFocus={() => setTyping(true)}
              onBlur={() => setTyping(false)}
              onSubmitEditing={reply}
              style={styles.field}
            />
          )}
          {actions.isSending ? (
            <View style={styles.button}>
              <ActivityIndicator color={colors.white} />
            </View>
          ) : writes ? (
            <Tap
              role="button"
              aria-label={t.send}
              onPress={reply}
              style={({ pressed }) => [styles.button, styles.send, pressed && styles.pressed]}
            >
              <Icon name="send" size={21} color="#221812" strokeWidth={2} />
            </Tap>
          ) : (
            REACTIONS.map((emoji) => (
              <Tap
                key={emoji}
                role="button"
                aria-label={emoji}
                onPress={() => react(emoji)}
                style={({ pressed }) => [styles.button, pressed && styles.pressed]}
              >
                <Text allowFontScaling={false} style={styles.emoji}>
                  {emoji}
                </Text>
              </Tap>
            ))
          )}
        </>
      )}
      {!isGroup && item.content && mayShare(item) && (
        <IconButton icon="share" label={smallText(lang, 'stShare')} color={colors.white} onPress={onShare} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', minHeight: 60, paddingHorizontal: space(2), paddingVertical: 8 },
  gap: { flex: 1 },
  off: {
    flex: 1,
    paddingHorizontal: space(2),
    fontFamily: fonts.body,
    fontSize: fs(14.5),
    lineHeight: fs(20),
    color: 'rgba(255,255,255,0.85)',
    textAlign: 'center',
  },
  field: {
    flex: 1,
    minWidth: 0,
    height: 44,
    marginEnd: 4,
    paddingHorizontal: 16,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.6)',
    backgroundColor: 'rgba(0,0,0,0.25)',
    fontFamily: fonts.body,
    fontSize: fs(16),
    color: colors.white,
    outlineWidth: 0,
  } as TextStyle,
  button: { width: 42, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  send: { width: 44, backgroundColor: colors.white },
  pressed: { transform: [{ scale: 0.85 }] },
  emoji: { fontFamily: fonts.body, fontSize: 25, lineHeight: 32, color: colors.white },
});
