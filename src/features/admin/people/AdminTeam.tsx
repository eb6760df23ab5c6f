import { StyleSheet, View } from 'react-native';
import { Avatar } from '@/features/people';
import { space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { AdminShell, Badge, Body, Card, forTeam, fullWhen, Line, Muted, PagedList, usePages } from '../kit';
import { openPerson } from '../places';
import { adminList } from '../service';

export const AdminTeam = forTeam((t) => t.admTeam, Team);

function Team() {
  const { t, lang } = useI18n();
  const pages = usePages(adminList);
  return (
    <AdminShell title={t.admTeam} onRefresh={pages.load}>
      <Muted>{t.admSuperNote}</Muted>
      <Muted>{t.admAddAdmin}</Muted>
      <PagedList pages={pages}>
        {(admin) => (
          <Card key={admin.user_id} onPress={() => openPerson(admin.user_id)}>
            <View style={styles.row}>
              <Avatar id={admin.user_id} name={admin.name} size={44} />
              <View style={styles.texts}>
                <Line>
                  <Body bold>{admin.name || '—'}</Body>
                  <Badge tone={admin.super ? 'gold' : 'good'} text={admin.super ? t.admSuperBadge : t.admAdminBadge} />
                </Line>
                <Muted>{t.admSince(fullWhen(admin.created_at, lang))}</Muted>
              </View>
            </View>
          </Card>
        )}
      </PagedList>
    </AdminShell>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space(3) },
  texts: { flex: 1, gap: 2 },
});
