/** Lists the account's linked devices and recent sign-ins, links new computers and signs computers out. */
import { router, useFocusEffect } from 'expo-router';
import { Fragment, useCallback, useState } from 'react';
import { ActivityIndicator } from 'react-native';
import { attempt, confirm, showAlert } from '@/foundation/alerts';
import { WEB_ADDRESS } from '@/foundation/backend/settings';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Button, Card, Row, Sep } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { Note, Panel, SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { clock, dayLabel, shortWhen } from '@/i18n/times';
import { type LinkedDevice, linkedDevices, unlinkDevice } from '@/session/linkProtocol';
import { unbroken } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { recentSignIns, type SignInRecord } from '@/session/signInLog';

export function DevicesScreen() {
  const { t, lang } = useI18n();
  const { logOutComputers } = useSession();
  const [computers, setComputers] = useState<LinkedDevice[]>();
  const [failed, setFailed] = useState(false);
  const [signIns, setSignIns] = useState<SignInRecord[]>([]);
  const { busy, run } = useOneAtATime();

  const load = useCallback(() => {
    linkedDevices().then(
      (list) => {
        setComputers(list);
        setFailed(false);
      },
      () => setFailed(true),
    );
    recentSignIns().then(setSignIns, () => {});
  }, []);
  useFocusEffect(load);

  const unlink = ({ id, name }: LinkedDevice) =>
    confirm(t, {
      title: t.unlinkDevice,
      message: name,
      action: t.unlink,
      onConfirm: () => attempt(t, () => unlinkDevice(id).then(load)),
    });

  const unlinkAll = () =>
    run(async () => {
      if (!(await logOutComputers())) showAlert('', t.actionFailed);
      load();
    });
  const askToUnlinkAll = () =>
    confirm(t, { title: t.logOutComputers, message: t.logOutComputersAsk, action: t.logOut, onConfirm: unlinkAll });

  const whenOf = ({ how, created_at }: SignInRecord) => {
    const when = `${dayLabel(created_at, lang, t.today, t.yesterday)} ${clock(created_at)}`;
    return how === 'transfer' ? `${t.movedToNewPhone} · ${when}` : when;
  };

  return (
    <SettingsPage title={t.linkedDevices}>
      <Panel icon="laptop" text={t.linkedDevicesHint(unbroken(`${WEB_ADDRESS}/link`))}>
        <Button label={t.linkComputer} onPress={() => router.push('/scan?computer=1')} />
      </Panel>
      {!computers && !failed && <ActivityIndicator color={colors.primary} />}
      {failed && <LoadError onRetry={load} />}
      {!!computers?.length && (
        <Card title={t.linkedDevices}>
          {computers.map((computer, at) => (
            <Fragment key={computer.id}>
              {at > 0 && <Sep />}
              <Row
                icon="laptop"
                title={computer.name || t.computer}
                value={t.lastActive(shortWhen(computer.last_seen, lang, t.yesterday))}
                onPress={() => unlink(computer)}
              />
            </Fragment>
          ))}
        </Card>
      )}
      <Card>
        <Row
          icon="logout"
          title={t.logOutComputers}
          danger
          right={busy && <ActivityIndicator color={colors.danger} />}
          onPress={busy ? undefined : askToUnlinkAll}
        />
      </Card>
      <Note>{t.linkedDevicesNote}</Note>
      {signIns.length > 0 && (
        <>
          <Card title={t.recentSignIns}>
            {signIns.map((signIn, at) => {
              const onComputer = signIn.how === 'computer';
              return (
                <Fragment key={signIn.id}>
                  {at > 0 && <Sep />}
                  <Row
                    icon={onComputer ? 'laptop' : 'phone'}
                    title={signIn.device || (onComputer ? t.computer : t.phoneDevice)}
                    value={whenOf(signIn)}
                  />
                </Fragment>
              );
            })}
          </Card>
          <Note>{t.recentSignInsNote}</Note>
        </>
      )}
    </SettingsPage>
  );
}
