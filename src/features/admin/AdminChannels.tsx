import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Avatar } from '@/features/people';
import { colors, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import {
  AdminShell,
  Badge,
  Body,
  Btn,
  Card,
  forTeam,
  fullWhen,
  Line,
  Muted,
  PagedList,
  SearchBox,
  Spinner,
  useActions,
  useConfirm,
  usePages,
} from './kit';
import { openChannel, openPerson } from './places';
import { type AdminChannelRow, channels, removeChannel, verifyChannel } from './service';

const PAGE = 30;
const TYPING_MS = 400;

export const AdminChannels = forTeam((t) => t.admChannels, Channels);

function Channels() {
  const { t } = useI18n();
  const [text, setText] = useState('');
  /** The search text, debounced. */
  const [query, setQuery] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setQuery(text.trim()), TYPING_MS);
    return () => clearTimeout(timer);
  }, [text]);
  const pages = usePages<AdminChannelRow>(
    useCallback((before) => channels(query, before, PAGE), [query]),
    PAGE,
  );
  const { busy, run } = useActions(pages.load);
  const [confirmWindow, ask] = useConfirm();

  const verify = async ({ id, name, verified }: AdminChannelRow) => {
    const title = verified ? t.admUnverify : t.admVerify;
    const note = await ask({ title, message: name, confirmLabel: t.admConfirm });
    if (note !== null) await run(id, () => verifyChannel(id, !verified));
  };
  const remove = async ({ id, name }: AdminChannelRow) => {
    const note = await ask({
      title: t.admRemoveChannel,
      message: `${name}\n${t.admRemoveChannelHint}`,
      confirmLabel: t.admRemoveChannel,
      danger: true,
      noteLabel: t.admRemoveReason,
      noteRequired: true,
    });
    if (note !== null) await run(id, () => removeChannel(id, note));
  };
  return (
    <AdminShell title={t.admChannels} onRefresh={pages.load}>
      {confirmWindow}
      <SearchBox value={text} onChange={setText} placeholder={t.admSearchChannels} />
      <PagedList pages={pages}>
        {(channel) => (
          <ChannelCard
            key={channel.id}
            channel={channel}
            busy={busy.has(channel.id)}
            onVerify={() => verify(channel)}
            onRemove={() => remove(channel)}
          />
        )}
      </PagedList>
    </AdminShell>
  );
}

interface ChannelCardProps {
  channel: AdminChannelRow;
  busy: boolean;
  onVerify: () => void;
  onRemove: () => void;
}

function ChannelCard({ channel, busy, onVerify, onRemove }: ChannelCardProps) {
  const { t, lang } = useI18n();
  const { id, name, verified, open_reports: openReports, owner } = channel;
  const size = [t.admFollowers(channel.followers), t.admPosts(channel.posts), channel.country];
  const ownedBy = [t.admOwner(channel.owner_name || '—'), channel.owner_banned && t.admSuspended];
  return (
    <Card accent={openReports > 0 && colors.gold}>
      <View style={styles.row}>
        <Avatar id={id} name={name} path={channel.photo_path} size={48} />
        <View style={styles.texts}>
          <Line>
            <Body bold>{name}</Body>
            {verified && <Badge tone="good" text={t.admVerified} />}
            {openReports > 0 && <Badge tone="warn" text={t.admOpenReports(openReports)} />}
          </Line>
          <Muted>{[...size, fullWhen(channel.created_at, lang)].join(' · ')}</Muted>
          <Muted>{ownedBy.filter(Boolean).join(' · ')}</Muted>
        </View>
      </View>
      {!!channel.description && <Muted>{channel.description}</Muted>}
      {busy ? (
        <Spinner />
      ) : (
        <Line>
          <Btn kind="ghost" icon="megaphone" label={t.admViewChannel} onPress={() => openChannel(id)} />
          <Btn kind="ghost" icon="user" label={t.admViewPerson} onPress={() => openPerson(owner)} />
          <Btn
            kind={verified ? 'soft' : 'primary'}
            icon="checkCircle"
            label={verified ? t.admUnverify : t.admVerify}
            onPress={onVerify}
          />
          <Btn kind="danger" icon="trash" label={t.admRemoveChannel} onPress={onRemove} />
        </Line>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space(3) },
  texts: { flex: 1, gap: 2 },
});
