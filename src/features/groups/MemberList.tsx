/** The members of a group, each with a menu of actions. */
import { router, useNavigation } from 'expo-router';
import { useDeferredValue, useMemo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar, chatWith, whyNoChat } from '@/features/people';
import { confirm, showAlert } from '@/foundation/alerts';
import { avatarRowStyles } from '@/foundation/ui/AvatarRow';
import { Card, Sep, Tap } from '@/foundation/ui/kit';
import { Sheet, type SheetOption } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useLast } from '@/foundation/ui/useLast';
import { useI18n } from '@/i18n/engine';
import { clock, dayLabel } from '@/i18n/times';
import {
  banGroupMember,
  dismissGroupAdmin,
  displayName,
  makeGroupAdmin,
  removeGroupMember,
  restrictGroupMember,
} from '@/messaging/chatService';
import { openChat } from '@/messaging/list/openChat';
import type { ChatDetails, ChatMember } from '@/messaging/types';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { membersInOrder, rightsOver } from './members';

const HOUR = 3600;
/** Rows rendered at once: as many as fit on a tall screen. */
const FIRST_ROWS = 15;

interface MemberListProps {
  conv: string;
  details: ChatDetails;
  myId: string;
  /** Runs a change of the group, then reloads the group or shows an error. */
  run: (change: () => Promise<unknown>) => void;
}

const nameOf = (member: ChatMember) => displayName(member) || unbroken(formatPhone(member.phone));

export function MemberList({ conv, details, myId, run }: MemberListProps) {
  const { t, lang } = useI18n();
  const [open, setOpen] = useState<{ member: ChatMember; kind: 'actions' | 'restrict' } | null>(null);
  const members = useMemo(() => membersInOrder(details.members, myId, lang), [details.members, myId, lang]);
  // Hundreds of rows would delay the page, so the first ones render at once and the others in a deferred render.
  const shown = useDeferredValue(members, members.slice(0, FIRST_ROWS));
  const last = useLast(open);
  const navigation = useNavigation();

  const write = async (id: string) => {
    try {
      const chat = await chatWith(id);
      // The user may have left this screen while the chat was being created.
      if (navigation.isFocused()) openChat(chat);
    } catch (error) {
      showAlert('', whyNoChat(error, t));
    }
  };
  const askBan = (member: ChatMember) =>
    confirm(t, {
      title: t.removeAndBan,
      message: t.removeAndBanAsk(nameOf(member)),
      action: t.removeAndBan,
      onConfirm: () => run(() => banGroupMember(conv, member.id)),
    });

  const actions = (member: ChatMember): SheetOption[] => {
    const { id } = member;
    const may = rightsOver(member, details, myId);
    const options: (SheetOption | false)[] = [
      { icon: 'chat', label: t.messageName(nameOf(member)), onPress: () => write(id) },
      {
        icon: 'user',
        label: t.viewContact,
        onPress: () => router.push(`/contact/${id}`),
      },
      may.makeAdmin && { icon: 'shield', label: t.makeAdmin, onPress: () => run(() => makeGroupAdmin(conv, id)) },
      may.dismissAdmin && {
        icon: 'shield',
        label: t.dismissAdmin,
        onPress: () => run(() => dismissGroupAdmin(conv, id)),
      },
      may.lift && {
        icon: 'timer',
        label: t.liftRestriction,
        onPress: () => run(() => restrictGroupMember(conv, id, 0)),
      },
      may.restrict && {
        icon: 'timer',
        label: t.restrictMember,
        onPress: () => setOpen({ member, kind: 'restrict' }),
      },
      may.remove && {
        icon: 'close',
        danger: true,
        label: t.removeFromGroup,
        onPress: () => run(() => removeGroupMember(conv, id)),
      },
      may.remove && { icon: 'block', danger: true, label: t.removeAndBan, onPress: () => askBan(member) },
    ];
    return options.filter((option) => !!option);
  };
  const waits = (member: ChatMember): SheetOption[] =>
    [
      { label: t.restrictFor1h, secs: HOUR },
      { label: t.restrictFor1d, secs: 24 * HOUR },
      { label: t.restrictFor1w, secs: 7 * 24 * HOUR },
    ].map(({ label, secs }) => ({ label, onPress: () => run(() => restrictGroupMember(conv, member.id, secs)) }));

  return (
    <>
      <Card title={t.membersCount(members.length)}>
        {shown.map((member, at) => (
          <View key={member.id}>
            {at > 0 && <Sep inset={72} />}
            <MemberRow
              member={member}
              isMe={member.id === myId}
              isOwner={member.id === details.owner}
              onPress={() => setOpen({ member, kind: 'actions' })}
            />
          </View>
        ))}
      </Card>
      {last && (
        <Sheet
          visible={!!open}
          onClose={() => setOpen(null)}
          title={last.kind === 'actions' ? nameOf(last.member) : t.restrictMember}
          header={last.kind === 'restrict' && <Text style={styles.hint}>{t.restrictHint}</Text>}
          options={last.kind === 'actions' ? actions(last.member) : waits(last.member)}
        />
      )}
    </>
  );
}

interface MemberRowProps {
  member: ChatMember;
  isMe: boolean;
  isOwner: boolean;
  onPress: () => void;
}

function MemberRow({ member, isMe, isOwner, onPress }: MemberRowProps) {
  const { t, lang } = useI18n();
  const { id, name, nickname, phone, avatarPath, role, restrictedUntil: until } = member;
  const number = phone && unbroken(formatPhone(phone));
  const shown = isMe ? t.you : nameOf(member);
  const detail = [nickname.trim() && name, number].filter((text) => text && text !== shown).join(' · ');
  const badge = isOwner ? t.groupCreator : role === 'admin' ? t.admin : '';
  return (
    <Tap
      role="button"
      aria-disabled={isMe}
      disabled={isMe}
      onPress={onPress}
      style={({ pressed }) => [avatarRowStyles.row, pressed && avatarRowStyles.pressed]}
    >
      <Avatar id={id} name={displayName(member)} path={avatarPath} size={44} />
      <View style={styles.texts}>
        <View style={styles.top}>
          <Text numberOfLines={1} style={avatarRowStyles.name}>
            {shown}
          </Text>
          {!!badge && (
            <View style={styles.badge}>
              <Text style={styles.badgeText}>{badge}</Text>
            </View>
          )}
        </View>
        {!!detail && (
          <Text numberOfLines={1} style={avatarRowStyles.detail}>
            {detail}
          </Text>
        )}
        {!!until && (
          <Text style={[avatarRowStyles.detail, styles.restricted]}>
            {t.restrictedUntil(`${dayLabel(until, lang, t.today, t.yesterday)} ${clock(until)}`)}
          </Text>
        )}
      </View>
    </Tap>
  );
}

const styles = StyleSheet.create({
  texts: { flex: 1, gap: 1 },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: space(2) },
  restricted: { color: colors.danger },
  badge: { paddingHorizontal: 9, paddingVertical: 2, borderRadius: radius.pill, backgroundColor: colors.forestTint },
  badgeText: { fontFamily: fonts.bodySemi, fontSize: fs(12.5), color: colors.forest },
  hint: {
    paddingHorizontal: space(5),
    paddingBottom: space(2),
    fontFamily: fonts.body,
    fontSize: fs(14.5),
    lineHeight: fs(21),
    color: colors.muted,
  },
});
