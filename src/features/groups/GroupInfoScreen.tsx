/** The info page of a group, from which admins also manage it. */
import { Redirect, router, useNavigation } from 'expo-router';
import { type ComponentProps, useCallback, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { InfoPage, RowCard, useNoticeChoices } from '@/features/people';
import { report } from '@/features/reporting';
import { attempt, confirm } from '@/foundation/alerts';
import { hasChangedMeanwhile } from '@/foundation/errors';
import { openWithoutBack } from '@/foundation/links/goBack';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Card } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { clock, dayLabel } from '@/i18n/times';
import { chatDetails, clearChat, groupCan, leaveGroup, nameProblem, setChatPrefs } from '@/messaging/chatService';
import { useChats } from '@/messaging/list/ChatsProvider';
import { NOTES_TITLE } from '@/messaging/list/chatNames';
import { closeBeside } from '@/messaging/list/openChat';
import { useGroupChange } from '@/messaging/live/useOwnChange';
import { cachedDetails } from '@/messaging/room/roomCache';
import type { ChatDetails } from '@/messaging/types';
import { useSession } from '@/session/SessionProvider';
import type { AccountProfile } from '@/session/sessionState';
import { AdminSettings, InviteRow } from './AdminSettings';
import { GroupHead, NotesHead } from './GroupHead';
import { GroupTexts } from './GroupTexts';
import { MemberList } from './MemberList';
import { useGroupEditor } from './useGroupEditor';

type InfoRow = ComponentProps<typeof RowCard>['rows'][number];

export function GroupInfoScreen({ id }: { id: string }) {
  const { t } = useI18n();
  const { user } = useSession();
  const {
    value: details,
    failed,
    load,
  } = useLoaded(
    useCallback(() => chatDetails(id), [id]),
    () => cachedDetails(id) ?? undefined,
  );
  useGroupChange(id, load);
  if (!user) return <Redirect href="/welcome" />;
  if (details) return <GroupInfo id={id} details={details} user={user} reload={load} />;
  return (
    <InfoPage title={t.groupInfo}>
      <View style={styles.middle}>
        {details === null ? (
          <Body>{t.notInGroup}</Body>
        ) : failed ? (
          <LoadError onRetry={load} />
        ) : (
          <ActivityIndicator color={colors.primary} />
        )}
      </View>
    </InfoPage>
  );
}

interface GroupInfoProps {
  id: string;
  details: ChatDetails;
  user: AccountProfile;
  reload: () => Promise<void>;
}

function GroupInfo({ id, details, user, reload }: GroupInfoProps) {
  const { t, lang } = useI18n();
  const { refresh } = useChats();
  const [running, setRunning] = useState(0);
  const { isLeaving, askToLeave } = useLeaving(id);

  /** Resolves to whether the change succeeded. */
  const run = async (change: () => Promise<unknown>): Promise<boolean> => {
    const whyNot = (error: unknown) => (hasChangedMeanwhile(error) ? t.changedMeanwhile : nameProblem(t)(error));
    setRunning((count) => count + 1);
    const hasWorked = await attempt(t, change, whyNot);
    if (hasWorked) refresh();
    // After a failure too: somebody else may have changed the group meanwhile.
    await reload();
    setRunning((count) => count - 1);
    return hasWorked;
  };
  const notices = useNoticeChoices(details.me, (fields) => run(() => setChatPrefs(id, user.id, fields)));
  const { editing, edit, editor } = useGroupEditor(id, details, user, run);

  const sharedMedia: InfoRow = {
    icon: 'image',
    title: t.sharedMedia,
    onPress: () => router.push(`/media/${id}`),
  };
  const theme: InfoRow = {
    icon: 'palette',
    title: t.chatTheme,
    onPress: () => router.push(`/wallpaper?conv=${id}`),
  };
  const clear: InfoRow = {
    icon: 'trash',
    danger: true,
    title: t.clearChat,
    onPress: () =>
      confirm(t, {
        title: t.clearChatTitle,
        message: t.clearChatBody,
        action: t.clearChat,
        onConfirm: () => run(() => clearChat(id, user.id)),
      }),
  };

  // The user's notes are a group of one. Another name or member would turn them into an ordinary group and reveal them.
  if (details.title === NOTES_TITLE && details.members.length === 1) {
    return (
      <InfoPage title={smallText(lang, 'notesName')} busy={running > 0}>
        <NotesHead />
        <RowCard rows={[sharedMedia, theme]} />
        <RowCard rows={[clear]} />
      </InfoPage>
    );
  }

  const addMembers = () => {
    const exclude = details.members.map((member) => member.id).join();
    router.push({ pathname: '/new-group', params: { add: id, exclude } });
  };
  return (
    <InfoPage title={t.groupInfo} busy={running > 0 || isLeaving}>
      <GroupHead conv={id} details={details} run={run} onRename={() => edit('name')} />
      {editor}
      <GroupTexts details={details} editing={editing} onEdit={edit} />
      <RowCard
        rows={[
          sharedMedia,
          {
            icon: 'user',
            title: t.myNickname,
            value: details.me.nickname || t.nicknameNone,
            onPress: () => edit('nickname'),
          },
          ...notices.rows,
          theme,
        ]}
      />
      {details.me.role === 'admin' ? (
        <AdminSettings conv={id} details={details} run={run} />
      ) : (
        groupCan(details, 'invite') && (
          <Card>
            <InviteRow conv={id} />
          </Card>
        )
      )}
      {!!details.me.restrictedUntil && <Restricted until={details.me.restrictedUntil} />}
      {groupCan(details, 'add') && <RowCard rows={[{ icon: 'userPlus', title: t.addMembers, onPress: addMembers }]} />}
      <MemberList conv={id} details={details} myId={user.id} run={run} />
      <RowCard
        rows={[
          clear,
          {
            icon: 'flag',
            danger: true,
            title: t.reportGroup,
            onPress: () => report({ title: t.reportGroupTitle, target: null, conv: id, canBlock: false }),
          },
          { icon: 'close', danger: true, title: t.leaveGroup, onPress: askToLeave },
        ]}
      />
      {notices.sheets}
    </InfoPage>
  );
}

function useLeaving(id: string) {
  const { t } = useI18n();
  const { refresh } = useChats();
  const { busy, run } = useOneAtATime();
  const navigation = useNavigation();
  const leave = () =>
    run(async () => {
      if (!(await attempt(t, () => leaveGroup(id)))) return;
      refresh();
      closeBeside(id);
      // The user may have left this screen while the request was running, for example to answer a call.
      if (navigation.isFocused()) openWithoutBack('/chats');
    });
  const askToLeave = () =>
    confirm(t, { title: t.leaveGroup, message: t.leaveConfirm, action: t.leaveGroup, onConfirm: leave });
  return { isLeaving: busy, askToLeave };
}

function Restricted({ until }: { until: string }) {
  const { t, lang } = useI18n();
  return (
    <View style={styles.restricted}>
      <Icon name="timer" size={20} color={colors.danger} />
      <Text style={styles.restrictedText}>
        {t.youAreRestricted(`${dayLabel(until, lang, t.today, t.yesterday)} ${clock(until)}`)}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  middle: { alignItems: 'center', gap: space(3), paddingVertical: space(20) },
  restricted: { flexDirection: 'row', alignItems: 'center', gap: space(3), paddingHorizontal: space(4) },
  restrictedText: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(15), lineHeight: fs(21), color: colors.danger },
});
