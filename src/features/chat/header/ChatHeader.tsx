import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar, GroupAvatar, UserBadge } from '@/features/people';
import { goBack } from '@/foundation/links/goBack';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { isolateNumber } from '@/i18n/isolateNumber';
import { groupCan } from '@/messaging/chatService';
import { openInfo } from '../menus/chatOptions';
import type { OpenChat } from '../state/chatState';
import { chatSubtitle, memberName } from '../state/names';
import { Bar } from './Bar';
import { useRunningCall } from './useRunningCall';

interface ChatHeaderProps {
  chat: OpenChat;
  /** Hides the back button while the chat is beside the chat list. */
  embedded?: boolean;
}

export function ChatHeader({ chat, embedded }: ChatHeaderProps) {
  const { t, lang, title, room, partner, partnerInfo, isNotes } = chat;
  const { details } = room;
  const isGroup = !!details?.isGroup;
  const { text, short, isBusy } = chatSubtitle({ ...chat, ...room }, t, lang);
  /** A text that took two lines. */
  const [tooLong, setTooLong] = useState('');
  const subtitle = isolateNumber(short && text === tooLong ? short : text);
  const mayCall = !!details?.canSend && groupCan(details, 'calls') && !isNotes;
  // Whoever may not start a call may still join the others.
  const isCallRunning = useRunningCall(isGroup && !mayCall && !isNotes ? chat.conv : null);
  const canCall = mayCall || isCallRunning;
  return (
    <Bar>
      {embedded ? <View style={styles.gap} /> : <IconButton icon="back" label={t.back} onPress={goBack} />}
      <Tap
        role="button"
        accessibilityHint={isGroup ? t.groupInfo : t.contactInfo}
        onPress={() => openInfo(chat)}
        style={({ pressed }) => [styles.main, pressed && styles.pressed]}
      >
        {isGroup ? (
          <GroupAvatar path={details!.photoPath} size={40} isNotes={isNotes} />
        ) : (
          partner && (
            <Avatar
              id={partner.id}
              name={memberName(partner)}
              path={partner.avatarPath}
              size={40}
              online={!!partnerInfo?.online}
            />
          )
        )}
        <View style={styles.texts}>
          <View style={styles.name}>
            <Text role="heading" numberOfLines={1} style={styles.title}>
              {isolateNumber(title)}
            </Text>
            {details?.kind === 'business' && <UserBadge id={partner?.id} size={16} />}
          </View>
          {/* A phone number stays on one line. */}
          {!!text && (
            <Text
              numberOfLines={subtitle === text ? 2 : 1}
              onLayout={({ nativeEvent }) => nativeEvent.layout.height > LINE * 1.5 && setTooLong(text)}
              style={[styles.subtitle, isBusy && styles.busy]}
            >
              {subtitle}
            </Text>
          )}
        </View>
      </Tap>
      {canCall && <IconButton icon="video" label={t.videoCall} onPress={() => chat.call(true)} />}
      {canCall && <IconButton icon="phone" label={t.voiceCall} onPress={() => chat.call(false)} />}
      <IconButton icon="more" label={t.moreOptions} onPress={() => chat.hold({ chatOptionsOpen: true })} />
    </Bar>
  );
}

const LINE = fs(17);

const styles = StyleSheet.create({
  gap: { width: 8 },
  main: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    // A phone number just fits beside the buttons of a small phone.
    gap: 8,
    minHeight: 48,
    paddingStart: 4,
    borderRadius: radius.md,
  },
  pressed: { backgroundColor: colors.lineSoft },
  // Each line is as wide as its text, so that a phone number starts on the same side as a right-to-left name.
  texts: { flex: 1, alignItems: 'flex-start' },
  name: { flexDirection: 'row', alignItems: 'center', gap: 5, maxWidth: '100%' },
  title: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: fs(17), lineHeight: fs(22), color: colors.ink },
  subtitle: { maxWidth: '100%', fontFamily: fonts.body, fontSize: fs(13), lineHeight: LINE, color: colors.muted },
  busy: { fontFamily: fonts.bodySemi, color: colors.forest },
});
