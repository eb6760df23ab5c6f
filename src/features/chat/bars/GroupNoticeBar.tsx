import { useState } from 'react';
import { ScrollView, useWindowDimensions } from 'react-native';
import type { OpenChat } from '../state/chatState';
import { ThinBar } from './ThinBar';

/** The notice that the admins wrote for the whole group. */
export function GroupNoticeBar({ chat }: { chat: OpenChat }) {
  const [isOpen, setOpen] = useState(false);
  const { height } = useWindowDimensions();
  const { details } = chat.room;
  const text = details?.isGroup ? details.notice.trim() : '';
  if (!text) return null;
  return (
    // A long notice must not push the conversation off the screen.
    <ScrollView style={{ flexGrow: 0, flexShrink: 0, maxHeight: height * 0.35 }}>
      <ThinBar icon="pushpin" text={text} whole={isOpen} onPress={() => setOpen(!isOpen)} />
    </ScrollView>
  );
}
