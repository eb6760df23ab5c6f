/** The screen to start a chat: ways to find people, and everyone whom the user already knows. */
import { FlashList } from '@shopify/flash-list';
import { Redirect, router, useNavigation } from 'expo-router';
import { memo, type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import type { Path } from '@/foundation/links/path';
import { avatarRowStyles } from '@/foundation/ui/AvatarRow';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Body, Button, Screen, Sep, Tap, TopBar } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { openSettingsPage } from '@/foundation/ui/permissionServices';
import { openAppSettings } from '@/foundation/ui/permissions';
import { shareText } from '@/foundation/ui/share';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { useNamedChats } from '@/messaging/list/ChatsProvider';
import { openFoundChat } from '@/messaging/list/openChat';
import { addressBook } from '@/platform/addressBook';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { Avatar } from './avatars/Avatar';
import { chatWith, whyNoChat } from './chatWith';
import { type ContactRow, contactRows, type InviteeLine, type PersonLine } from './contacts/contactRows';
import { type ContactsView, useContacts } from './contacts/contacts';
import { RowCard } from './infoParts';

const invite = (t: Dictionary) => shareText(t.inviteMessage, t);

export function ContactsScreen() {
  const { t, lang } = useI18n();
  const { user } = useSession();
  const contacts = useContacts();
  const chats = useNamedChats();
  const { friends, invitees } = contacts;
  const rows = useMemo(() => contactRows({ friends, invitees }, chats, t, lang), [friends, invitees, chats, t, lang]);
  const [opening, setOpening] = useState<string | null>(null);
  /** Ignores a second tap that comes before the row rerenders. */
  const isOpening = useRef(false);
  const navigation = useNavigation();

  const open = useCallback(
    async (id: string) => {
      if (isOpening.current) return;
      isOpening.current = true;
      setOpening(id);
      try {
        const conv = await chatWith(id);
        // The user may have left this screen while the chat was being created.
        if (navigation.isFocused()) openFoundChat(conv, 'push');
      } catch (error) {
        showAlert('', whyNoChat(error, t));
      } finally {
        isOpening.current = false;
        setOpening(null);
      }
    },
    [t, navigation],
  );

  const renderItem = useCallback(
    ({ item }: { item: ContactRow }) => {
      if (item.kind === 'title') return <SectionTitle text={item.key} />;
      return (
        <View style={[styles.group, item.isFirst && styles.first, item.isLast && styles.last]}>
          {!item.isFirst && <Sep inset={72} />}
          {item.kind === 'person' ? (
            <PersonRow
              id={item.key}
              name={item.name}
              phone={item.phone}
              alias={item.alias}
              isOpening={opening === item.key}
              open={open}
            />
          ) : (
            <InviteeRow name={item.name} phone={item.phone} />
          )}
        </View>
      );
    },
    [opening, open],
  );

  if (!user) return <Redirect href="/welcome" />;
  const isEmpty = !chats?.length && contacts.status !== 'ready' && contacts.status !== 'loading';
  return (
    <Screen>
      <View style={styles.column}>
        <TopBar title={t.newChat} />
        <FlashList
          data={rows}
          extraData={opening}
          keyExtractor={({ kind, key }) => `${kind} ${key}`}
          getItemType={({ kind }) => kind}
          renderItem={renderItem}
          ListHeaderComponent={
            <View style={styles.header}>
              <Ways contacts={contacts} />
              <Status {...contacts} />
              {isEmpty && <Text style={styles.note}>{t.contactsEmpty}</Text>}
            </View>
          }
          contentContainerStyle={styles.content}
          maintainVisibleContentPosition={{ disabled: true }}
        />
      </View>
    </Screen>
  );
}

function Ways({ contacts: { status, allow } }: { contacts: ContactsView }) {
  const { t } = useI18n();
  const way = (icon: IconName, title: string, to: Path) => ({ icon, title, onPress: () => router.push(to) });
  return (
    <RowCard
      rows={[
        way('group', t.newGroup, '/new-group'),
        way('people', t.communities, '/communities'),
        way('megaphone', t.broadcastLists, '/broadcast'),
        way('userPlus', t.contactsNew, '/new-chat'),
        way('scan', t.scanOrJoin, '/scan'),
        // Browsers only share the contacts that the user picks, so there may be more to add.
        !!addressBook.choose && status === 'ready' && { icon: 'user', title: t.contactsAllow, onPress: allow },
        { icon: 'share', title: t.invite, onPress: () => invite(t) },
      ]}
    />
  );
}

function Status({ status, friends, allow }: ContactsView) {
  const { t } = useI18n();
  switch (status) {
    case 'ask':
      return (
        <Box>
          <Text style={styles.boxTitle}>{t.contactsAskTitle}</Text>
          <Body>{t.contactsAskBody}</Body>
          <Button label={t.contactsAllow} onPress={allow} />
        </Box>
      );
    case 'denied':
      return (
        <Box>
          <Body>{t.contactsDenied}</Body>
          {!!openSettingsPage && <Button variant="ghost" label={t.contactsOpenSettings} onPress={openAppSettings} />}
        </Box>
      );
    case 'loading':
      return (
        <View role="status" style={styles.checking}>
          <ActivityIndicator color={colors.primary} />
          <Text style={styles.checkingText}>{t.contactsChecking}</Text>
        </View>
      );
    case 'error':
      return (
        <Box>
          <LoadError onRetry={allow} />
        </Box>
      );
    case 'ready':
      return friends.length ? null : <Text style={styles.note}>{t.contactsNoneOnRuzu}</Text>;
    case 'unknown':
      return null;
  }
}

const Box = ({ children }: { children: ReactNode }) => <View style={styles.box}>{children}</View>;

const SectionTitle = ({ text }: { text: string }) => (
  <Text role="heading" style={styles.sectionTitle}>
    {text}
  </Text>
);

interface PersonRowProps extends Omit<PersonLine, 'kind' | 'key'> {
  id: string;
  isOpening: boolean;
  open: (id: string) => void;
}

const PersonRow = memo(function PersonRow({ id, name, phone, alias, isOpening, open }: PersonRowProps) {
  const number = phone && unbroken(formatPhone(phone));
  const detail = alias ? `~${alias}` : number;
  return (
    <Tap
      role="button"
      aria-busy={isOpening}
      onPress={() => open(id)}
      style={({ pressed }) => [avatarRowStyles.row, pressed && avatarRowStyles.pressed]}
    >
      <Avatar id={id} name={name || phone} size={44} />
      <Texts name={name || number} detail={detail} />
      {isOpening ? <ActivityIndicator color={colors.primary} /> : <Icon name="chat" size={20} color={colors.primary} />}
    </Tap>
  );
});

const InviteeRow = memo(function InviteeRow({ name, phone }: Pick<InviteeLine, 'name' | 'phone'>) {
  const { t } = useI18n();
  const number = isolateNumber(formatPhone(phone));
  const shown = name === phone ? number : name;
  return (
    <View style={avatarRowStyles.row}>
      <Avatar id={phone} name={name} size={40} />
      <Texts name={shown} detail={number} mayBreak />
      <Tap role="button" aria-label={`${t.inviteOne} ${shown}`} onPress={() => invite(t)} style={styles.target}>
        {({ pressed }) => (
          <View style={[styles.pill, pressed && styles.faded]}>
            <Text style={styles.pillText}>{t.inviteOne}</Text>
          </View>
        )}
      </Tap>
    </View>
  );
});

interface TextsProps {
  name: string;
  detail: string;
  /** Lets a phone number wrap: large text leaves little room beside a button, and a truncated number is useless. */
  mayBreak?: boolean;
}

const Texts = ({ name, detail, mayBreak }: TextsProps) => (
  <View style={styles.texts}>
    <Text numberOfLines={mayBreak && name === detail ? 2 : 1} style={avatarRowStyles.name}>
      {name}
    </Text>
    {!!detail && detail !== name && (
      <Text numberOfLines={mayBreak ? 2 : 1} style={avatarRowStyles.detail}>
        {detail}
      </Text>
    )}
  </View>
);

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  content: { paddingHorizontal: space(4), paddingBottom: space(6) },
  header: { gap: space(4), paddingTop: space(1) },
  note: {
    paddingHorizontal: space(4),
    fontFamily: fonts.body,
    fontSize: fs(15.5),
    lineHeight: fs(22),
    color: colors.muted,
    textAlign: 'center',
  },
  box: { gap: space(3), padding: space(4), borderRadius: radius.lg, backgroundColor: colors.surface },
  boxTitle: { fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.ink },
  checking: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space(3), minHeight: 44 },
  checkingText: { fontFamily: fonts.bodyMedium, fontSize: fs(15.5), color: colors.muted },
  sectionTitle: {
    paddingTop: space(6),
    paddingBottom: space(2),
    paddingHorizontal: space(3),
    fontFamily: fonts.bodyBold,
    fontSize: fs(13),
    color: colors.muted,
    textTransform: 'uppercase',
  },
  group: { backgroundColor: colors.surface, overflow: 'hidden' },
  first: { borderTopStartRadius: radius.lg, borderTopEndRadius: radius.lg },
  last: { borderBottomStartRadius: radius.lg, borderBottomEndRadius: radius.lg },
  texts: { flex: 1, gap: 1, alignItems: 'flex-start' },
  target: { minHeight: 44, justifyContent: 'center', borderRadius: radius.pill },
  pill: {
    paddingHorizontal: space(4),
    paddingVertical: space(2),
    borderRadius: radius.pill,
    backgroundColor: colors.tint,
  },
  faded: { opacity: 0.6 },
  pillText: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: colors.primary },
});
