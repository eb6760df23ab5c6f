/** The info page of a group, from which admins also manage it. */
import { type Href, Redirect, router, useFocusEffect, useNavigation } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { GroupAvatar, InfoPage, RowCard, useNoticeChoices } from '@/features/people';
import { report } from '@/features/reporting';
import { showAlert } from '@/foundation/alerts';
import { openWithoutBack } from '@/foundation/links/goBack';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Card, Sep, Tap } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { Sheet } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { clock, dayLabel } from '@/i18n/times';
import type { MediaFrom } from '@/media/pick';
import {
  chatDetails,
  clearChat,
  groupCan,
  leaveGroup,
  renameGroup,
  setChatPrefs,
  setGroupDescription,
  setGroupNotice,
} from '@/messaging/chatService';
import { useChats } from '@/messaging/list/ChatsProvider';
import { NOTES_TITLE } from '@/messaging/list/chatNames';
import { closeBeside } from '@/messaging/list/openChat';
import { cachedDetails } from '@/messaging/room/roomCache';
import { useSession } from '@/session/SessionProvider';
import { AdminSettings, InviteRow } from './AdminSettings';
import { GroupEditor, type GroupText } from './GroupEditor';
import { changeGroupPhoto, chooseGroupPhoto } from './groupPhoto';
import { MemberList } from './MemberList';

type TextName = 'name' | 'description' | 'notice' | 'nickname';

export function GroupInfoScreen({ id }: { id: string }) {
  const { t, lang } = useI18n();
  const { user } = useSession();
  const { refresh } = useChats();
  const [details, setDetails] = useState(() => cachedDetails(id));
  const [problem, setProblem] = useState<'gone' | 'failed' | null>(null);
  const [running, setRunning] = useState(0);
  const leaving = useOneAtATime();
  const navigation = useNavigation();
  const [editing, setEditing] = useState<TextName | null>(null);
  const [unsaved, setUnsaved] = useState<Partial<Record<TextName, string>>>({});
  const [photoSheet, setPhotoSheet] = useState(false);

  /** Counts the requests, so that the response to an older one is ignored. */
  const loads = useRef(0);
  const load = useCallback(async () => {
    loads.current += 1;
    const mine = loads.current;
    try {
      const news = await chatDetails(id);
      if (mine !== loads.current) return;
      setDetails(news);
      setProblem(news ? null : 'gone');
    } catch {
      setProblem((old) => old ?? 'failed');
    }
  }, [id]);
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  /** Resolves to whether the change succeeded. */
  const run = async (change: () => Promise<unknown>): Promise<boolean> => {
    setRunning((count) => count + 1);
    try {
      await change();
      refresh();
      await load();
      return true;
    } catch {
      showAlert('', t.actionFailed);
      return false;
    } finally {
      setRunning((count) => count - 1);
    }
  };
  const myId = user?.id ?? '';
  const notices = useNoticeChoices(details?.me, (fields) => run(() => setChatPrefs(id, myId, fields)));

  if (!user) return <Redirect href="/welcome" />;
  if (!details) {
    return (
      <InfoPage title={t.groupInfo}>
        <View style={styles.middle}>
          {problem === 'gone' && <Body>{t.notInGroup}</Body>}
          {problem === 'failed' && (
            <LoadError
              onRetry={() => {
                setProblem(null);
                load();
              }}
            />
          )}
          {!problem && <ActivityIndicator color={colors.primary} />}
        </View>
      </InfoPage>
    );
  }

  const { me, members, photoPath } = details;
  const isAdmin = me.role === 'admin';
  const mayEdit = groupCan(details, 'info');

  const texts: Record<TextName, GroupText> = {
    name: {
      label: t.groupName,
      value: details.title,
      most: 60,
      needed: true,
      save: (text) => renameGroup(id, text),
    },
    description: {
      label: t.groupDescription,
      value: details.description,
      most: 500,
      long: true,
      save: (text) => setGroupDescription(id, text),
    },
    notice: {
      label: t.groupNotice,
      value: details.notice,
      most: 1000,
      long: true,
      hint: t.noticeHint,
      save: (text) => setGroupNotice(id, text),
    },
    nickname: {
      label: t.myNickname,
      value: me.nickname,
      most: 40,
      placeholder: user.name,
      save: (nickname) => setChatPrefs(id, myId, { nickname }),
    },
  };

  const takePhoto = async (from: MediaFrom) => {
    const photo = await chooseGroupPhoto(from, t);
    if (photo) run(() => changeGroupPhoto(id, photo, photoPath));
  };
  const ask = (title: string, body: string, label: string, onPress: () => void) =>
    showAlert(title, body, [
      { text: t.cancel, style: 'cancel' },
      { text: label, style: 'destructive', onPress },
    ]);
  const leave = () =>
    leaving.run(async () => {
      try {
        await leaveGroup(id);
      } catch {
        showAlert('', t.actionFailed);
        return;
      }
      refresh();
      closeBeside(id);
      // The user may have left this screen while the request was running, for example to answer a call.
      if (navigation.isFocused()) openWithoutBack('/chats');
    });
  const addMembers = () => {
    const exclude = members.map((member) => member.id).join();
    router.push({ pathname: '/new-group', params: { add: id, exclude } } as unknown as Href);
  };

  const sharedMedia = {
    icon: 'image' as const,
    title: t.sharedMedia,
    onPress: () => router.push(`/media/${id}` as Href),
  };
  const theme = {
    icon: 'palette' as const,
    title: t.chatTheme,
    onPress: () => router.push(`/wallpaper?conv=${id}` as Href),
  };
  const clear = {
    icon: 'trash' as const,
    danger: true,
    title: t.clearChat,
    onPress: () => ask(t.clearChatTitle, t.clearChatBody, t.clearChat, () => run(() => clearChat(id, myId))),
  };

  // The user's notes are a group of one. Another name or member would turn them into an ordinary group and reveal them.
  if (details.title === NOTES_TITLE && members.length === 1) {
    return (
      <InfoPage title={smallText(lang, 'notesName')} busy={running > 0}>
        <View style={styles.hero}>
          <GroupAvatar isNotes size={104} />
          <Text style={[styles.count, styles.title]}>{smallText(lang, 'notesSub')}</Text>
        </View>
        <RowCard rows={[sharedMedia, theme]} />
        <RowCard rows={[clear]} />
      </InfoPage>
    );
  }

  return (
    <InfoPage title={t.groupInfo} busy={running > 0 || leaving.busy}>
      <View style={styles.hero}>
        <Tap role="button" aria-label={t.groupPhoto} disabled={!mayEdit} onPress={() => setPhotoSheet(true)}>
          <GroupAvatar path={photoPath} size={104} />
          {mayEdit && (
            <View style={styles.camera}>
              <Icon name="camera" size={18} color={colors.white} />
            </View>
          )}
        </Tap>
        <Tap
          role="button"
          accessibilityHint={t.renameGroup}
          disabled={!mayEdit}
          onPress={() => setEditing('name')}
          style={styles.title}
        >
          <Text role="heading" style={styles.name}>
            {details.title}
            {mayEdit && (
              <View style={styles.pencil}>
                <Icon name="edit" size={18} color={colors.muted} />
              </View>
            )}
          </Text>
        </Tap>
        <Text style={styles.count}>{t.membersCount(members.length)}</Text>
      </View>
      {editing && (
        <GroupEditor
          key={editing}
          text={texts[editing]}
          typed={unsaved[editing]}
          onClose={() => {
            setEditing(null);
            setUnsaved((old) => ({ ...old, [editing]: undefined }));
          }}
          onSave={async (text) => {
            if (await run(() => texts[editing].save(text))) return;
            setUnsaved((old) => ({ ...old, [editing]: text }));
            // The user may be typing another text meanwhile.
            setEditing((now) => now ?? editing);
          }}
        />
      )}
      <Card>
        {/* The text being edited is already in the editor. */}
        {editing !== 'description' && (
          <TextBlock
            label={t.groupDescription}
            text={details.description}
            none={mayEdit ? t.addDescription : t.noDescription}
            onPress={mayEdit ? () => setEditing('description') : undefined}
          />
        )}
        {editing !== 'description' && editing !== 'notice' && <Sep inset={16} />}
        {editing !== 'notice' && (
          <TextBlock
            label={t.groupNotice}
            text={details.notice}
            none={isAdmin ? t.addNotice : t.noNotice}
            onPress={isAdmin ? () => setEditing('notice') : undefined}
          />
        )}
      </Card>
      <RowCard
        rows={[
          sharedMedia,
          {
            icon: 'user',
            title: t.myNickname,
            value: me.nickname || t.nicknameNone,
            onPress: () => setEditing('nickname'),
          },
          ...notices.rows,
          theme,
        ]}
      />
      {isAdmin ? (
        <AdminSettings conv={id} details={details} run={run} />
      ) : (
        groupCan(details, 'invite') && (
          <Card>
            <InviteRow conv={id} />
          </Card>
        )
      )}
      {!!me.restrictedUntil && (
        <View style={styles.restricted}>
          <Icon name="timer" size={20} color={colors.danger} />
          <Text style={styles.restrictedText}>
            {t.youAreRestricted(
              `${dayLabel(me.restrictedUntil, lang, t.today, t.yesterday)} ${clock(me.restrictedUntil)}`,
            )}
          </Text>
        </View>
      )}
      {groupCan(details, 'add') && <RowCard rows={[{ icon: 'userPlus', title: t.addMembers, onPress: addMembers }]} />}
      <MemberList conv={id} details={details} myId={myId} run={run} />
      <RowCard
        rows={[
          clear,
          {
            icon: 'flag',
            danger: true,
            title: t.reportGroup,
            onPress: () => report({ title: t.reportGroupTitle, target: null, conv: id, canBlock: false }),
          },
          {
            icon: 'close',
            danger: true,
            title: t.leaveGroup,
            onPress: () => ask(t.leaveGroup, t.leaveConfirm, t.leaveGroup, leave),
          },
        ]}
      />
      {notices.sheets}
      <Sheet
        visible={photoSheet}
        onClose={() => setPhotoSheet(false)}
        title={t.groupPhoto}
        options={[
          { icon: 'camera', label: t.takePhoto, onPress: () => takePhoto('camera') },
          { icon: 'image', label: t.choosePhoto, onPress: () => takePhoto('library') },
          ...(photoPath
            ? [
                {
                  icon: 'trash' as const,
                  danger: true,
                  label: t.removePhoto,
                  onPress: () => run(() => changeGroupPhoto(id, null, photoPath)),
                },
              ]
            : []),
        ]}
      />
    </InfoPage>
  );
}

interface TextBlockProps {
  label: string;
  text: string;
  /** Shown when there is no text. */
  none: string;
  onPress?: () => void;
}

const TextBlock = ({ label, text, none, onPress }: TextBlockProps) => (
  <Tap
    role="button"
    aria-disabled={!onPress}
    disabled={!onPress}
    onPress={() => onPress?.()}
    style={({ pressed }) => [styles.block, pressed && styles.pressed]}
  >
    <Text style={styles.label}>{label}</Text>
    <Text style={[styles.text, !text && styles.none]}>{text || none}</Text>
  </Tap>
);

const styles = StyleSheet.create({
  middle: { alignItems: 'center', gap: space(3), paddingVertical: space(20) },
  hero: { alignItems: 'center', paddingTop: space(2) },
  camera: {
    position: 'absolute',
    end: -6,
    bottom: -6,
    width: 36,
    height: 36,
    borderRadius: 18,
    borderWidth: 3,
    borderColor: colors.ground,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  title: { justifyContent: 'center', minHeight: 44, marginTop: space(3) },
  /** The pencil is part of the name's text, so that it follows the last word of a long name. */
  pencil: { width: 26, height: 18, alignItems: 'flex-end' },
  name: {
    fontFamily: fonts.display,
    fontSize: fs(25),
    lineHeight: fs(32),
    color: colors.ink,
    textAlign: 'center',
  },
  count: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21), color: colors.muted },
  block: { gap: 3, minHeight: 60, paddingHorizontal: 16, paddingVertical: 12, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), color: colors.muted },
  text: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(23), color: colors.ink },
  none: { color: colors.muted },
  restricted: { flexDirection: 'row', alignItems: 'center', gap: space(3), paddingHorizontal: space(4) },
  restrictedText: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(15), lineHeight: fs(21), color: colors.danger },
});
