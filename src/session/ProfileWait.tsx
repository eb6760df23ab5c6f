/**
 * Shown while it is unknown whether the signed-in user has a profile. Asking for a name now could overwrite an existing
 * one.
 */
import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Body, Button, Screen, Wordmark } from '@/foundation/ui/kit';
import { colors, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { refreshProfile } from './sessionState';

export function ProfileWait() {
  const { t } = useI18n();
  const [trouble, setTrouble] = useState<'offline' | 'tryLater' | null>(null);
  const ask = useCallback(async () => {
    setTrouble(null);
    setTrouble(await refreshProfile());
  }, []);
  useEffect(() => {
    ask();
  }, [ask]);

  return (
    <Screen narrow>
      <View style={styles.middle}>
        <Wordmark />
        {trouble ? (
          <Body style={styles.text}>{t[trouble]}</Body>
        ) : (
          <ActivityIndicator size="large" color={colors.primary} />
        )}
      </View>
      <View style={styles.bottom}>{trouble && <Button label={t.retry} onPress={ask} />}</View>
    </Screen>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space(6), padding: space(6) },
  text: { textAlign: 'center' },
  bottom: { minHeight: 56 + space(6), paddingHorizontal: space(6), paddingBottom: space(6) },
});
