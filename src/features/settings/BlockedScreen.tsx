/** Lists the people whom the user has blocked and lets the user unblock them. */
import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { attempt, confirm } from '@/foundation/alerts';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Body, Tap } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { myBlocked, unblockUser } from '@/messaging/chatService';
import { useOwnChange } from '@/messaging/live/useOwnChange';
import { formatPhone } from '@/session/phoneNumbers';
import { SettingsCard } from './SettingsCard';

type Blocked = Awaited<ReturnType<typeof myBlocked>>;

export function BlockedScreen() {
  const { t } = useI18n();
  const [people, setPeople] = useState<Blocked>();
  const [failed, setFailed] = useState(false);
  const load = useCallback(async () => {
    setFailed(false);
    await myBlocked().then(setPeople, () => setFailed(true));
  }, []);
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  useOwnChange('blocks', load);

  const askToUnblock = (id: string, label: string) =>
    confirm(t, {
      title: t.unblockName(label),
      action: t.unblock,
      isDestructive: false,
      onConfirm: () => attempt(t, () => unblockUser(id).then(load)),
    });

  if (!people) {
    return (
      <SettingsPage title={t.blockedContacts}>
        {failed ? <LoadError text={t.actionFailed} onRetry={load} /> : <ActivityIndicator color={colors.primary} />}
      </SettingsPage>
    );
  }
  return (
    <SettingsPage title={t.blockedContacts}>
      <Body style={styles.hint}>{t.blockedHint}</Body>
      {people.length === 0 && <EmptyState icon="block" text={t.noBlocked} />}
      {people.length > 0 && (
        <SettingsCard>
          {people.map(({ id, name, phone }) => {
            const number = phone ? formatPhone(phone) : '';
            return (
              <Tap
                key={id}
                role="button"
                onPress={() => askToUnblock(id, name || number)}
                style={({ pressed }) => [styles.row, pressed && styles.pressed]}
              >
                <Avatar id={id} name={name || number} size={44} />
                <View style={styles.texts}>
                  <Text numberOfLines={1} style={styles.name}>
                    {name || isolateNumber(number)}
                  </Text>
                  {!!number && <Text style={styles.number}>{isolateNumber(number)}</Text>}
                </View>
                <Text style={styles.action}>{t.unblock}</Text>
              </Tap>
            );
          })}
        </SettingsCard>
      )}
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  hint: { marginHorizontal: space(3) },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, minHeight: 64, padding: 10, paddingHorizontal: 16 },
  pressed: { backgroundColor: colors.lineSoft },
  texts: { flex: 1, gap: 2, alignItems: 'flex-start' },
  name: { maxWidth: '100%', fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.ink },
  number: { fontFamily: fonts.body, fontSize: fs(14), color: colors.muted },
  action: { fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.primary },
});
