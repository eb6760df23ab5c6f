/** A community with its announcements, its groups and the tools for its owner. */
import { router, useNavigation } from 'expo-router';
import { type ReactNode, useCallback, useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { attempt, confirm, showAlert } from '@/foundation/alerts';
import { isBusyError, isNetworkError } from '@/foundation/errors';
import { goBack } from '@/foundation/links/goBack';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Body, Button, Card, IconButton, Row, Screen, Sep, Title } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { Sheet, type SheetOption } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useChats } from '@/messaging/list/ChatsProvider';
import { isNotesChat } from '@/messaging/list/chatNames';
import { openChat } from '@/messaging/list/openChat';
import {
  addGroupToCommunity,
  type CommunityGroup,
  communityGroups,
  getCommunity,
  joinCommunityGroup,
  removeGroupFromCommunity,
} from './communityService';
import { GroupRow } from './GroupRow';

const MOST_OFFERED = 30;

export function CommunityScreen({ id }: { id: string }) {
  const { t } = useI18n();
  const { chats, refresh } = useChats();
  const community = useLoaded(useCallback(() => getCommunity(id), [id]));
  const groups = useLoaded(useCallback(() => communityGroups(id), [id]));
  /** Id of the group with a running request. */
  const [busy, setBusy] = useState<string | null>(null);
  const [isAdding, setAdding] = useState(false);
  const navigation = useNavigation();

  const loadAll = () => {
    community.load();
    groups.load();
    refresh();
  };
  const run = async (conv: string, change: () => Promise<void>, problem?: string) => {
    setBusy(conv);
    await attempt(t, change, (error) => !isNetworkError(error) && !isBusyError(error) && problem);
    // After a failure too: perhaps only the response was lost.
    loadAll();
    setBusy((now) => (now === conv ? null : now));
  };

  const join = ({ conversation_id: conv }: CommunityGroup) =>
    run(conv, async () => {
      const { pending } = await joinCommunityGroup(id, conv);
      if (pending) showAlert('', t.joinRequestSent);
      // The user may have left this screen while the request was running.
      else if (navigation.isFocused()) openChat(conv);
    });
  const askToRemove = ({ conversation_id: conv, title }: CommunityGroup) =>
    confirm(t, {
      title: t.removeFromCommunity,
      message: title ?? '',
      action: t.remove,
      onConfirm: () => run(conv, () => removeGroupFromCommunity(id, conv)),
    });

  const here = community.value;
  if (!here) {
    return (
      <Page>
        {here === null ? (
          <View style={styles.none}>
            <EmptyState icon="people" text={t.communityNotFound} />
            <Button variant="ghost" label={t.back} onPress={goBack} />
          </View>
        ) : (
          <WaitingScreen failed={community.failed} retry={loadAll} />
        )}
      </Page>
    );
  }

  const { name, description, photo_path, owner } = here;
  const all = groups.value ?? [];
  const others = all.filter((group) => !group.is_announce);
  const rows = (shown: readonly CommunityGroup[]) =>
    shown.map((group, at) => (
      <View key={group.conversation_id}>
        {at > 0 && <Sep inset={72} />}
        <GroupRow
          group={group}
          isBusy={busy === group.conversation_id}
          onOpen={() => openChat(group.conversation_id)}
          onJoin={() => join(group)}
          onHold={owner && !group.is_announce ? () => askToRemove(group) : undefined}
        />
      </View>
    ));
  const section = (title: string, shown: readonly CommunityGroup[]) =>
    shown.length > 0 && <Card title={title}>{rows(shown)}</Card>;

  const offered = (): SheetOption[] => {
    const inside = new Set(all.map((group) => group.conversation_id));
    const options = (chats ?? [])
      // The user's own notes are stored as a group.
      .filter((chat) => chat.is_group && !isNotesChat(chat) && !inside.has(chat.conversation_id))
      .slice(0, MOST_OFFERED)
      .map(({ conversation_id: conv, title }) => ({
        icon: 'group' as const,
        label: title ?? '',
        onPress: () => run(conv, () => addGroupToCommunity(id, conv), t.communityAddFailed),
      }));
    return options.length ? options : [{ icon: 'group', label: t.newGroup, onPress: () => router.push('/new-group') }];
  };

  return (
    <Page>
      <ScrollView contentContainerStyle={styles.content}>
        <View style={styles.head}>
          <Avatar id={id} name={name} path={photo_path} size={96} />
          <Title style={styles.name}>{name}</Title>
          {!!description && <Body style={styles.about}>{description}</Body>}
          <Text style={styles.count}>
            {t.communityLabel} · {t.groupsCount(here.groups)}
          </Text>
        </View>
        {groups.value ? (
          <>
            <Card>{rows(all.filter((group) => group.is_announce).slice(0, 1))}</Card>
            {owner && others.length === 0 && (
              <View style={styles.start}>
                <Text role="heading" style={styles.startTitle}>
                  {t.communityStartTitle}
                </Text>
                <Body>{t.communityStartBody}</Body>
              </View>
            )}
            {owner && (
              <Card>
                <Row icon="plus" title={t.addGroupToCommunity} onPress={() => setAdding(true)} />
              </Card>
            )}
            {section(
              t.groupsYouAreIn,
              others.filter((group) => group.is_member),
            )}
            {section(
              t.otherGroups,
              others.filter((group) => !group.is_member),
            )}
            {owner && <Body style={styles.hint}>{t.communityOwnerHint}</Body>}
          </>
        ) : groups.failed ? (
          <WaitingScreen failed retry={groups.load} />
        ) : (
          <ActivityIndicator color={colors.primary} />
        )}
      </ScrollView>
      <Sheet visible={isAdding} onClose={() => setAdding(false)} title={t.addGroupToCommunity} options={offered()} />
    </Page>
  );
}

function Page({ children }: { children: ReactNode }) {
  const { t } = useI18n();
  return (
    <Screen>
      <View style={styles.column}>
        <View style={styles.bar}>
          <IconButton icon="back" label={t.back} onPress={goBack} color={colors.ink} />
        </View>
        {children}
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  bar: { flexDirection: 'row', alignItems: 'center', minHeight: 56, paddingHorizontal: space(2) },
  none: { flex: 1, justifyContent: 'center' },
  content: { gap: space(4), paddingHorizontal: space(4), paddingBottom: space(8) },
  head: { alignItems: 'center', gap: space(1.5) },
  name: { marginTop: space(3), fontSize: fs(25), lineHeight: fs(32), textAlign: 'center' },
  about: { textAlign: 'center' },
  count: { fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.muted },
  start: { gap: space(1.5), padding: space(4), borderRadius: radius.lg, backgroundColor: colors.forestTint },
  startTitle: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.ink },
  hint: { marginHorizontal: space(3), fontSize: fs(14.5), lineHeight: fs(21) },
});
