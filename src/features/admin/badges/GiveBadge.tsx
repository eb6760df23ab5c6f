import { type Ref, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { Badge as Verification } from '@/features/people';
import { digitsOf } from '@/foundation/text/digits';
import { colors, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { formatPhone } from '@/session/phoneNumbers';
import { Body, Btn, Card, Chips, Gap, Input, Line, Muted, SearchBox } from '../kit';
import type { BadgeKind } from './badgeService';
import type { useBadgeSearch } from './useBadgeSearch';

interface GiveBadgeProps {
  search: ReturnType<typeof useBadgeSearch>;
  field: Ref<TextInput>;
  busy: ReadonlySet<string>;
  onGive: (id: string, kind: BadgeKind, days: number | null) => void;
  onRemove: (id: string) => void;
}

export function GiveBadge({ search, field, busy, onGive, onRemove }: GiveBadgeProps) {
  const { t } = useI18n();
  const [kind, setKind] = useState<BadgeKind>('business');
  const [days, setDays] = useState('');
  const give = (id: string) => {
    if (!days || Number(days) >= 1) onGive(id, kind, days ? Number(days) : null);
  };
  return (
    <Card>
      <Muted>{t.admBadgesHint}</Muted>
      <View style={styles.search}>
        <SearchBox ref={field} placeholder={t.admBdgFind} value={search.text} onChange={search.setText} />
      </View>
      <Chips
        label={t.admBdgGive}
        options={[
          { key: 'business', label: t.bdgBusiness },
          { key: 'paid', label: t.bdgPaid },
        ]}
        value={kind}
        onChange={setKind}
      />
      <Input
        label={t.admBdgDays}
        value={days}
        onChangeText={(typed) => setDays(digitsOf(typed))}
        inputMode="numeric"
        maxLength={4}
      />
      {search.rows?.length === 0 && <Muted>{t.admBdgNoResult}</Muted>}
      {search.rows?.map(({ user_id: id, name, phone, badge, shop }) => (
        <View key={id} style={styles.person}>
          <Line>
            <Body bold>{name || formatPhone(phone)}</Body>
            <Verification kind={badge} size={18} />
            <Gap />
            <Btn
              kind="soft"
              label={t.admBdgGive}
              busy={busy.has(`g${id}`)}
              disabled={kind === 'business' && !shop}
              onPress={() => give(id)}
            />
            {badge && (
              <Btn kind="ghost" label={t.admBdgRemove} busy={busy.has(`r${id}`)} onPress={() => onRemove(id)} />
            )}
          </Line>
          <Muted>{formatPhone(phone)}</Muted>
        </View>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  // The field has the same background as the card, so it needs a border.
  search: { borderWidth: 1.5, borderRadius: radius.pill, borderColor: colors.line },
  person: { gap: 2, paddingTop: space(2) },
});
