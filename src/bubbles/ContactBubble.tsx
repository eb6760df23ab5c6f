import { router } from 'expo-router';
import { memo, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { findUserByPhone, isUnknownBlocked, startChat } from '@/messaging/chatService';
import { formatPhone } from '@/session/phoneNumbers';
import { readContact } from './contents';
import { fileStyles, lookOf } from './files/look';
import { inkOf } from './ink';
import type { MediaBubbleProps } from './media/ImageBubble';

/** A contact card: name, phone number and a button that opens a chat. */
export const ContactBubble = memo(function ContactBubble(props: MediaBubbleProps & { myId?: string }) {
  const { message, mine, myId, onLongPress } = props;
  const { t } = useI18n();
  const [busy, setBusy] = useState(false);
  const { name, phone } = readContact(message);
  const number = phone && formatPhone(phone);
  const look = mine ? lookOf(true) : FOREST;
  const ink = inkOf(mine);

  const write = async () => {
    if (busy) return;
    setBusy(true);
    try {
      const person = await findUserByPhone(phone);
      if (!person) showAlert(name, t.notOnRuzuvavi);
      else if (person.id !== myId) router.push(`/chat/${await startChat(person.id)}`);
    } catch (error) {
      showAlert('', isUnknownBlocked(error) ? t.unknownBlockedYou : t.startChatError);
    }
    setBusy(false);
  };

  return (
    <View style={styles.card}>
      <View style={[fileStyles.row, styles.person]}>
        <View style={[styles.face, { backgroundColor: look.ground }]}>
          <Icon name="user" size={22} color={look.color} />
        </View>
        <View style={[fileStyles.middle, !(name && number) && styles.alone]}>
          <Text numberOfLines={1} style={[fileStyles.title, { color: ink.text }]}>
            {name || number || t.contactCard}
          </Text>
          {!!(name && number) && (
            <Text numberOfLines={1} style={[fileStyles.facts, leftToRight, { color: ink.soft }]}>
              {number}
            </Text>
          )}
        </View>
      </View>
      {!!phone && (
        <Tap
          role="button"
          aria-label={t.sendMessage}
          aria-busy={busy}
          delayLongPress={300}
          onLongPress={onLongPress}
          onPress={write}
          style={({ pressed }) => [styles.button, { borderColor: ink.line }, pressed && fileStyles.pressed]}
        >
          {busy ? (
            <ActivityIndicator color={ink.link} />
          ) : (
            <Text style={[styles.label, { color: ink.link }]}>{t.sendMessage}</Text>
          )}
        </Tap>
      )}
    </View>
  );
});

const FOREST = { color: colors.forest, ground: colors.forestTint };
/** Phone numbers read left to right in every language. */
const leftToRight = { writingDirection: 'ltr' } as const;

const styles = StyleSheet.create({
  card: { width: 252, maxWidth: '100%' },
  person: { width: '100%' },
  alone: { justifyContent: 'center' },
  face: { width: 46, height: 46, borderRadius: 23, alignItems: 'center', justifyContent: 'center' },
  button: {
    minHeight: 44,
    marginTop: 6,
    marginBottom: -7,
    // Leaves the other end of the line to the message's time.
    alignItems: 'flex-start',
    justifyContent: 'center',
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14.5) },
});
