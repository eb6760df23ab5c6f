import { useCallback } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { formatPhone } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import {
  AdminShell,
  Badge,
  Btn,
  Card,
  type ConfirmOptions,
  failureText,
  forTeam,
  fullWhen,
  KV,
  Line,
  Muted,
  Section,
  Spinner,
  say,
  useActions,
  useConfirm,
} from '../kit';
import {
  type AdminPerson,
  banUser,
  getUser,
  grantAdmin,
  handOver,
  isSuperAdmin,
  revokeAdmin,
  unbanUser,
  warnUser,
} from '../service';

export const AdminUserScreen = forTeam((t) => t.admUsers, Person);

function Person({ id }: { id: string }) {
  const { t } = useI18n();
  const { value, failed, error, load } = useLoaded(
    useCallback(async () => {
      const [person, isSuper] = await Promise.all([getUser(id), isSuperAdmin()]);
      return { person, isSuper };
    }, [id]),
  );
  return (
    <AdminShell title={value?.person.name || t.admUsers} onRefresh={load}>
      {failed && <Muted>{failureText(error, t)}</Muted>}
      {!value && !failed && <Spinner />}
      {value && (
        <>
          <Profile person={value.person} />
          <Counts person={value.person} />
          <Muted>{t.admReportE2E}</Muted>
          <Actions {...value} load={load} />
        </>
      )}
    </AdminShell>
  );
}

function Profile({ person }: { person: AdminPerson }) {
  const { t, lang } = useI18n();
  return (
    <Card accent={person.bannedAt && colors.danger}>
      <View style={styles.head}>
        <Avatar id={person.id} name={person.name} path={person.avatarPath} size={64} />
        <View style={styles.names}>
          <Text style={styles.name}>{person.name || '—'}</Text>
          <Line>
            {person.isAdmin && <Badge tone="good" text={t.admAdminBadge} />}
            {person.business && <Badge tone="gold" text={t.admIsBusiness} />}
            {!!person.bannedAt && <Badge tone="warn" text={t.admSuspended} />}
          </Line>
        </View>
      </View>
      <KV k={t.admPhone} v={formatPhone(person.phone)} mono />
      <KV k={t.admUsername} v={person.username && `@${person.username}`} />
      <KV k={t.admAbout} v={person.about} />
      <KV k={t.admJoined} v={fullWhen(person.createdAt, lang)} />
      <KV k={t.admLastSeen} v={fullWhen(person.lastSeenAt, lang)} />
      {!!person.bannedAt && (
        <View>
          <Text style={styles.banned}>{t.admSuspendedSince(fullWhen(person.bannedAt, lang))}</Text>
          <Muted>{t.admSuspendedReason(person.bannedReason ?? '')}</Muted>
        </View>
      )}
    </Card>
  );
}

function Counts({ person }: { person: AdminPerson }) {
  const { t } = useI18n();
  return (
    <Section title={t.admCounts}>
      <Card>
        <KV k={t.admCountChats} v={person.chats} />
        <KV k={t.admCountMessages30d} v={person.messages30d} />
        <KV k={t.admCountGroupsOwned} v={person.groupsOwned} />
        <KV k={t.admCountChannelsOwned} v={person.channelsOwned} />
        <KV k={t.admCountPayments} v={person.payments} />
        <KV k={t.admCountReportsAgainst} v={person.reportsAgainst} />
        <KV k={t.admCountReportsMade} v={person.reportsMade} />
        <KV k={t.admCountWarnings} v={person.warnings} />
        <KV k={t.admCountBlockedBy} v={person.blockedBy} />
      </Card>
    </Section>
  );
}

interface ActionsProps {
  person: AdminPerson;
  isSuper: boolean;
  load: () => Promise<void>;
}

function Actions({ person, isSuper, load }: ActionsProps) {
  const { t } = useI18n();
  const { user } = useSession();
  const { busy, run } = useActions(load);
  const [confirmWindow, ask] = useConfirm();
  const { id, isAdmin, bannedAt } = person;
  const isMe = id === user?.id;

  const decide = async (name: string, options: ConfirmOptions, action: (note: string) => Promise<unknown>) => {
    const note = await ask(options);
    return note !== null && run(name, () => action(note));
  };
  const warn = async () => {
    const options = { title: t.admWarn, message: t.admWarnHint, confirmLabel: t.admWarn };
    const asking = { noteLabel: t.admWarnMessage, noteRequired: true, noteMultiline: true };
    if (await decide('warn', { ...options, ...asking }, (note) => warnUser(id, note))) say(t.admDone);
  };
  const suspend = () =>
    decide(
      'ban',
      {
        title: t.admSuspend,
        message: t.admSuspendHint,
        confirmLabel: t.admSuspend,
        danger: true,
        noteLabel: t.admSuspendReason,
        noteRequired: true,
        noteMultiline: true,
      },
      (note) => banUser(id, note),
    );
  const lift = () =>
    decide('unban', { title: t.admUnsuspend, confirmLabel: t.admUnsuspend, noteLabel: t.admUnsuspendNote }, (note) =>
      unbanUser(id, note),
    );
  const grant = () =>
    decide('grant', { title: t.admMakeAdmin, message: t.admMakeAdminHint, confirmLabel: t.admMakeAdmin }, () =>
      grantAdmin(id),
    );
  const revoke = () =>
    decide('revoke', { title: t.admRemoveAdmin, confirmLabel: t.admRemoveAdmin, danger: true }, () => revokeAdmin(id));
  const passOn = () =>
    decide(
      'handOver',
      {
        title: t.admSuperBadge,
        message: `${user?.name} → ${person.name}\n\n${t.admSuperNote}`,
        confirmLabel: t.admConfirm,
        danger: true,
      },
      () => handOver(id),
    );

  return (
    <View style={styles.actions}>
      {confirmWindow}
      <Btn kind="soft" icon="alert" label={t.admWarn} busy={busy.has('warn')} onPress={warn} />
      {bannedAt ? (
        <Btn icon="check" label={t.admUnsuspend} busy={busy.has('unban')} onPress={lift} />
      ) : (
        <Btn
          kind="danger"
          icon="block"
          label={t.admSuspend}
          busy={busy.has('ban')}
          disabled={isAdmin}
          onPress={suspend}
        />
      )}
      {isSuper && !isAdmin && !bannedAt && (
        <Btn kind="soft" icon="key" label={t.admMakeAdmin} busy={busy.has('grant')} onPress={grant} />
      )}
      {isSuper && isAdmin && !isMe && (
        <>
          <Btn kind="soft" icon="key" label={t.admRemoveAdmin} busy={busy.has('revoke')} onPress={revoke} />
          {!bannedAt && (
            <Btn kind="ghost" icon="key" label={t.admSuperBadge} busy={busy.has('handOver')} onPress={passOn} />
          )}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: space(4), marginBottom: space(2) },
  names: { flex: 1, gap: space(1) },
  name: { fontFamily: fonts.display, fontSize: fs(22), color: colors.ink },
  banned: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), lineHeight: fs(21), color: colors.danger },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: space(2) },
});
