/** The account's passkeys: phones that sign in with a fingerprint or face instead of a code. */
import { useFocusEffect } from 'expo-router';
import { Fragment, useCallback, useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { confirm, showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Button, Card, Row, Sep } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { Panel, SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { shortWhen } from '@/i18n/times';
import { canUseBiometrics } from '@/keys/appLock';
import { phoneLock } from '@/platform/phoneLock';
import {
  forgetPasskey,
  listPasskeys,
  localPasskeyId,
  type PasskeyRow,
  registerPasskey,
  removePasskey,
} from '@/session/passkeys';
import { useSession } from '@/session/SessionProvider';

/** Limit of the backend. */
const MOST = 5;

async function loadPasskeys(phone: string) {
  const [list, id] = await Promise.all([listPasskeys(), localPasskeyId(phone)]);
  if (!id || list.some((passkey) => passkey.id === id)) return { list, id };
  // Another device has removed this passkey, so signing in with it would fail.
  await forgetPasskey(phone).catch(() => {});
  return { list, id: null };
}

export function PasskeysScreen() {
  const { t, lang } = useI18n();
  const phone = useSession().user?.phone;
  const [list, setList] = useState<PasskeyRow[]>();
  const [failed, setFailed] = useState(false);
  const [ownId, setOwnId] = useState<string | null>(null);
  const { busy, run } = useOneAtATime();

  const load = useCallback(async () => {
    if (!phone) return;
    try {
      const loaded = await loadPasskeys(phone);
      setList(loaded.list);
      setOwnId(loaded.id);
      setFailed(false);
    } catch {
      setFailed(true);
    }
  }, [phone]);
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const add = () =>
    run(async () => {
      if (!phone) return;
      if (!phoneLock.canGuard() && !(await canUseBiometrics())) return showAlert('', t.noFingerprint);
      const outcome = await registerPasskey(phone, { prompt: t.passkeyUseBiometric, cancel: t.cancel });
      const texts = { ok: t.passkeyAdded, offline: t.offline, limit: t.passkeyFailed, failed: t.passkeyFailed };
      if (outcome !== 'cancelled') showAlert('', texts[outcome]);
      await load();
    });

  const nameOf = ({ id, device }: PasskeyRow) => (id === ownId ? t.passkeyThisPhone : device || t.phoneDevice);
  const remove = async ({ id }: PasskeyRow) => {
    if (!(await removePasskey(id).catch(() => false))) showAlert('', t.actionFailed);
    await load();
  };
  const askToRemove = (passkey: PasskeyRow) =>
    confirm(t, {
      title: t.removePasskey,
      message: nameOf(passkey),
      action: t.remove,
      onConfirm: () => remove(passkey),
    });

  const canAdd = !ownId && (list?.length ?? 0) < MOST;
  /** Some browsers support passkeys on devices without a screen lock. */
  const canKeep = phoneLock.exists || phoneLock.canGuard();
  return (
    <SettingsPage title={t.passkeys}>
      <Panel icon="fingerprint" text={t.passkeysHint}>
        {canKeep ? (
          canAdd && <Button label={t.addPasskey} busy={busy} onPress={add} />
        ) : (
          <Body style={styles.missing}>{t.noFingerprint}</Body>
        )}
      </Panel>
      {!list && !failed && <ActivityIndicator color={colors.primary} />}
      {failed && <LoadError onRetry={load} />}
      {!!list?.length && (
        <Card title={t.passkeys}>
          {list.map((passkey, at) => (
            <Fragment key={passkey.id}>
              {at > 0 && <Sep />}
              <Row
                icon="phone"
                title={nameOf(passkey)}
                value={t.lastActive(shortWhen(passkey.last_used_at ?? passkey.created_at, lang, t.yesterday))}
                right={<Icon name="trash" size={20} color={colors.danger} />}
                onPress={() => askToRemove(passkey)}
              />
            </Fragment>
          ))}
        </Card>
      )}
    </SettingsPage>
  );
}

const styles = StyleSheet.create({ missing: { textAlign: 'center' } });
