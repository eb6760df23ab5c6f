import { useEffect, useRef, useState } from 'react';
import { captionOf } from '@/bubbles/kinds';
import { previewOf } from '@/bubbles/previews';
import { Spoken } from '@/foundation/ui/Spoken';
import type { Dictionary } from '@/i18n/en';
import { labelled } from '@/i18n/labelled';
import { ms } from '@/messaging/mergeMessages';
import { onOutbox } from '@/messaging/outbox/outbox';
import type { Message } from '@/messaging/types';
import { isNotice } from '../rows/rowFacts';
import type { ChatPartProps } from '../state/chatState';

function wordsOf(message: Message, t: Dictionary, lang: string): string {
  const preview = previewOf(message, t, lang);
  const caption = captionOf(message);
  return caption ? labelled(preview, caption, lang) : preview;
}

/** Reads out the newest message that somebody else has written since the chat was opened. */
export function SpokenMessage({ chat }: ChatPartProps) {
  const { myId, messages, senderName, t, lang } = chat;
  const newest = messages?.find(({ sender_id, kind }) => sender_id !== myId && kind !== 'system' && kind !== 'call');
  const time = newest ? ms(newest.created_at) : 0;
  const opened = useRef<number>(undefined);
  if (messages) opened.current ??= time;
  const isNew = newest && time > opened.current!;
  const words = isNew ? wordsOf(newest, t, lang) : '';
  const text = isNew && !isNotice(newest) ? labelled(senderName(newest.sender_id), words, lang) : words;
  return <Spoken text={text} id={newest?.id} />;
}

/** Reads out that a message of the user could not be sent. */
export function SpokenFailure({ chat: { conv, t } }: ChatPartProps) {
  const [failedId, setFailedId] = useState<string>();
  useEffect(
    () =>
      onOutbox(({ id, conversation_id, failed }) => {
        if (conversation_id === conv) setFailedId((last) => (failed ? id : last === id ? undefined : last));
      }),
    [conv],
  );
  return <Spoken text={failedId ? t.statusFailed : ''} id={failedId} />;
}
