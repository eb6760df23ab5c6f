import { router, useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { Row, Sep } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { isAdmin } from './service';

/** Link to the admin console on the Me tab. Only team members see it. */
export function AdminRow() {
  const { t } = useI18n();
  const [isShown, setShown] = useState(false);
  useFocusEffect(
    useCallback(() => {
      isAdmin().then(setShown);
    }, []),
  );
  if (!isShown) return null;
  return (
    <>
      <Row icon="key" title={t.admBackOffice} value={t.admBackOfficeHint} onPress={() => router.push('/admin')} />
      <Sep />
    </>
  );
}
