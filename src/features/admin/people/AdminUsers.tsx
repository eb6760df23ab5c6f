import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Avatar } from '@/features/people';
import { colors, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { shortWhen } from '@/i18n/times';
import { formatPhone } from '@/session/phoneNumbers';
import { AdminShell, Badge, Body, Card, Empty, failureText, forTeam, Line, Muted, SearchBox } from '../kit';
import { openPerson } from '../places';
import { type AdminPersonRow, searchUsers } from '../service';

const SHORTEST = 2;
const TYPING_MS = 450;

export const AdminUsers = forTeam((t) => t.admUsers, People);

function People() {
  const { t } = useI18n();
  const [text, setText] = useState('');
  const [found, setFound] = useState<{ query: string; rows: AdminPersonRow[] }>();
  const [problem, setProblem] = useState<string>();
  const query = text.trim();

  useEffect(() => {
    if (query.length < SHORTEST) return;
    let isWanted = true;
    const timer = setTimeout(async () => {
      try {
        const rows = await searchUsers(query);
        if (!isWanted) return;
        setFound({ query, rows });
        setProblem(undefined);
      } catch (error) {
        if (isWanted) setProblem(failureText(error, t));
      }
    }, TYPING_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [query, t]);

  const rows = found?.query === query ? found.rows : undefined;
  return (
    <AdminShell title={t.admUsers}>
      <SearchBox value={text} onChange={setText} placeholder={t.admSearchPeople} />
      <Muted>{t.admSearchHint}</Muted>
      {problem !== undefined && <Muted>{problem}</Muted>}
      {query.length < SHORTEST ? (
        <Empty text={t.admSearchTooShort} />
      ) : (
        rows?.map((person) => <PersonCard key={person.id} person={person} />)
      )}
      {rows?.length === 0 && <Empty text={t.admNoResults} />}
    </AdminShell>
  );
}

function PersonCard({ person }: { person: AdminPersonRow }) {
  const { t, lang } = useI18n();
  const when = (time: string | null) => (time ? shortWhen(time, lang, t.yesterday) : '');
  const handle = person.username && `@${person.username}`;
  const times = [
    labelled(t.admJoined, when(person.created_at), lang),
    labelled(t.admLastSeen, when(person.last_seen_at), lang),
  ].join(' · ');
  return (
    <Card accent={person.banned_at && colors.danger} onPress={() => openPerson(person.id)}>
      <View style={styles.row}>
        <Avatar id={person.id} name={person.name} size={44} />
        <View style={styles.texts}>
          <Line>
            <Body bold>{person.name || '—'}</Body>
            {!!handle && <Muted>{handle}</Muted>}
            {person.is_admin && <Badge tone="good" text={t.admAdminBadge} />}
            {!!person.banned_at && <Badge tone="warn" text={t.admSuspended} />}
          </Line>
          <Body selectable>{formatPhone(person.phone)}</Body>
          <Muted>{times}</Muted>
        </View>
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space(3) },
  texts: { flex: 1, gap: 2 },
});
