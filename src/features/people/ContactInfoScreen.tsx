/** The page about one person and the user's direct chat with them. */
import { type Href, Redirect, router, useFocusEffect, useNavigation } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { report } from '@/features/reporting';
import { showAlert } from '@/foundation/alerts';
import { openWithoutBack } from '@/foundation/links/goBack';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Card, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { lastSeenText } from '@/i18n/times';
import {
  blockUser,
  chatDetails,
  clearChat,
  deleteChat,
  isMarketChat,
  peopleInfo,
  setChatPrefs,
  unblockUser,
} from '@/messaging/chatService';
import { useChats } from '@/messaging/list/ChatsProvider';
import { closeBeside } from '@/messaging/list/openChat';
import { cachedDetails } from '@/messaging/room/roomCache';
import type { ChatDetails, ChatPrefs } from '@/messaging/types';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { provided } from '@/shell/provided';
import { contactCards } from '@/shell/slots';
import { chatWith, directChat, whyNoChat } from './chatWith';
import { Avatar } from './faces/Avatar';
import { PhotoWindow } from './faces/PhotoWindow';
import { useAvatarUri } from './faces/useAvatarUri';
import { InfoPage, RowCard, useNoticeChoices } from './infoParts';
import { usePartnerInfo } from './partnerInfo';

interface ContactInfoScreenProps {
  /** User id of the person. */
  id: string;
  /** The chat from which the user opened this page. */
  from?: string;
}

export function ContactInfoScreen({ id, from }: ContactInfoScreenProps) {
  const { t, lang } = useI18n();
  const { user } = useSession();
  const { chats, refresh } = useChats();
  const [person, setPerson] = usePartnerInfo(id);
  const [known, setKnown] = useState<string | null>(null);
  const [loaded, setLoaded] = useState<ChatDetails | null>(null);
  const [photoOpen, setPhotoOpen] = useState(false);
  const navigation = useNavigation();
  const conv = directChat(chats, id) ?? known;
  // Until the server answers, the page shows the cached details of the chat.
  const remembered = useMemo(() => (conv ? cachedDetails(conv) : null), [conv]);
  const details = loaded ?? remembered;
  const member = remembered?.members.find((one) => one.id === id);
  const photoPath = person ? person.avatar_path : member?.avatarPath;
  const photo = useAvatarUri(photoPath);

  // The chat list leaves out hidden chats, so the page falls back to the chat it was opened from. A shop chat never
  // counts: what it shows about its customer doesn't belong here.
  useEffect(() => {
    if (!from) return;
    isMarketChat(from).then(
      (isMarket) => !isMarket && setKnown(from),
      () => {},
    );
  }, [from]);

  const loads = useRef(0);
  const load = useCallback(
    async (chat: string | null = conv) => {
      loads.current += 1;
      const mine = loads.current;
      const news = chat && (await chatDetails(chat).catch(() => null));
      // The response to an older request may not include the user's latest change.
      if (news && mine === loads.current) setLoaded(news);
    },
    [conv],
  );
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const withChat = async (work: (conv: string) => unknown) => {
    let chat = conv;
    if (!chat) {
      try {
        chat = await chatWith(id);
      } catch (error) {
        showAlert('', whyNoChat(error, t));
        return;
      }
      setKnown(chat);
      refresh();
    }
    await work(chat);
  };
  /** The user may have left this screen while the chat was being created. */
  const continueInChat = (lead: (conv: string) => unknown) => withChat((chat) => navigation.isFocused() && lead(chat));
  const attempt = async (work: () => Promise<unknown>) => {
    try {
      await work();
    } catch {
      showAlert('', t.actionFailed);
    }
  };
  const change = (fields: ChatPrefs) =>
    withChat((chat) =>
      attempt(async () => {
        await setChatPrefs(chat, user?.id ?? '', fields);
        refresh();
        await load(chat);
      }),
    );
  const notices = useNoticeChoices(details?.me, change);

  if (!user) return <Redirect href="/welcome" />;

  const { name: ownName = '', phone } = person ?? member ?? {};
  const number = phone ? unbroken(formatPhone(phone)) : '';
  const name = ownName || number;
  /** Even people without a visible name or number can be blocked and reported. */
  const isKnown = !!(person ?? member);
  const isBlocked = !!person?.blocked_by_me;
  const canCall = details ? details.canSend : !!person && !isBlocked;
  const Business = contactCards.get('business');
  const Moments = contactCards.get('moments');
  const seen = person ? lastSeenText(person.last_seen_at, person.online, lang, t) : '';

  const open = () => continueInChat((chat) => router.dismissTo(`/chat/${chat}` as Href));
  const call = (video: boolean) =>
    continueInChat((chat) => provided.placeCall?.(chat, video, name, t).catch(() => showAlert('', t.callFailed)));
  const setBlocked = (blocked_by_me: boolean) =>
    attempt(async () => {
      await (blocked_by_me ? blockUser : unblockUser)(id);
      const [found = null] = person ? [] : await peopleInfo([id]);
      setPerson((held) => {
        const known = held ?? found;
        return known && { ...known, blocked_by_me };
      });
      await load();
    });
  const ask = (title: string, body: string, label: string, onPress: () => void) =>
    showAlert(title, body, [
      { text: t.cancel, style: 'cancel' },
      { text: label, style: 'destructive', onPress },
    ]);

  const clear = async () => {
    if (!conv) return;
    await clearChat(conv, user.id);
    refresh();
  };
  const remove = async () => {
    if (!conv) return;
    await deleteChat(conv, user.id);
    refresh();
    closeBeside(conv);
    // On a slow network the user may have moved on to another screen.
    if (navigation.isFocused()) openWithoutBack('/chats');
  };
  const toggleBlock = () => {
    if (!isKnown) return;
    if (isBlocked) setBlocked(false);
    else ask(t.blockTitle(name), t.blockBody, t.block, () => setBlocked(true));
  };
  const tellTeam = () =>
    report({ title: t.rpTitle(name), target: isKnown ? id : null, conv, canBlock: true, onSent: reported });
  const reported = (blocked: boolean) => {
    if (blocked) setPerson((held) => held && { ...held, blocked_by_me: true });
    load();
  };

  return (
    <InfoPage title={t.contactInfo}>
      <View style={styles.hero}>
        <Tap role="button" aria-label={t.profilePhoto} disabled={!photo} onPress={() => setPhotoOpen(true)}>
          <Avatar id={id} name={name} path={photoPath} size={112} online={!!person?.online} />
        </Tap>
        <Text role="heading" style={styles.name}>
          {name}
        </Text>
        {!!number && number !== name && <Text style={styles.detail}>{number}</Text>}
        {/* The empty line keeps its height, so that the content below doesn't jump. */}
        <Text style={[styles.detail, person?.online && styles.online]}>{seen || ' '}</Text>
      </View>
      <View style={styles.actions}>
        <Action icon="chat" label={t.message} onPress={open} />
        <Action icon="phone" label={t.voiceCall} disabled={!canCall} onPress={() => call(false)} />
        <Action icon="video" label={t.videoCall} disabled={!canCall} onPress={() => call(true)} />
        <Action icon="search" label={t.search} onPress={open} />
      </View>
      {Business && <Business id={id} name={name} />}
      {!!person?.about && (
        <Card>
          <View style={styles.about}>
            <Text style={styles.label}>{t.about}</Text>
            <Text style={styles.text}>{person.about}</Text>
          </View>
        </Card>
      )}
      {Moments && <Moments id={id} name={name} />}
      <RowCard
        rows={[
          {
            icon: 'image',
            title: t.sharedMedia,
            onPress: () => conv && router.push(`/media/${conv}` as Href),
          },
        ]}
      />
      <RowCard
        rows={[
          ...notices.rows,
          {
            icon: 'palette',
            title: t.chatTheme,
            onPress: () => continueInChat((chat) => router.push(`/wallpaper?conv=${chat}` as Href)),
          },
          {
            icon: 'lock',
            title: t.encryption,
            value: t.encryptionContactHint,
            onPress: () => router.push({ pathname: '/security-code/[id]', params: { id, name } } as unknown as Href),
          },
        ]}
      />
      <RowCard
        rows={[
          {
            icon: 'block',
            danger: true,
            title: isBlocked ? t.unblockName(name) : t.blockName(name),
            onPress: toggleBlock,
          },
          { icon: 'flag', danger: true, title: t.reportName(name), onPress: tellTeam },
          {
            icon: 'trash',
            danger: true,
            title: t.clearChat,
            onPress: () => ask(t.clearChatTitle, t.clearChatBody, t.clearChat, () => attempt(clear)),
          },
          {
            icon: 'trash',
            danger: true,
            title: t.deleteChat,
            onPress: () => ask(t.deleteChatTitle(name), t.deleteChatBody, t.delete, () => attempt(remove)),
          },
        ]}
      />
      {notices.sheets}
      {photoOpen && !!photo && <PhotoWindow uri={photo} onClose={() => setPhotoOpen(false)} />}
    </InfoPage>
  );
}

interface ActionProps {
  icon: IconName;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

const Action = ({ icon, label, disabled = false, onPress }: ActionProps) => (
  <Tap
    role="button"
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [styles.action, pressed && styles.pressed, disabled && styles.disabled]}
  >
    <Icon name={icon} size={22} color={colors.primary} />
    <Text numberOfLines={label.includes(' ') ? 2 : 1} style={styles.actionText}>
      {label}
    </Text>
  </Tap>
);

const styles = StyleSheet.create({
  hero: { alignItems: 'center', paddingTop: space(2) },
  name: {
    marginTop: space(3),
    fontFamily: fonts.display,
    fontSize: fs(25),
    lineHeight: fs(32),
    color: colors.ink,
    textAlign: 'center',
  },
  detail: { marginTop: 2, fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21), color: colors.muted },
  online: { fontFamily: fonts.bodySemi, color: colors.forest },
  actions: { flexDirection: 'row', gap: space(2) },
  action: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    minHeight: 68,
    paddingHorizontal: 2,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  pressed: { backgroundColor: colors.lineSoft },
  disabled: { opacity: 0.4 },
  actionText: { fontFamily: fonts.bodySemi, fontSize: fs(12.5), color: colors.ink, textAlign: 'center' },
  about: { gap: 3, padding: space(4) },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), color: colors.muted },
  text: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(23), color: colors.ink },
});
