import { useCallback, useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { errorText } from '@/foundation/errors';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { copyText } from '@/foundation/ui/share';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import {
  createSupportKey,
  importSupportKey,
  marketSupportKey,
  mySupportKey,
  supportBackupCode,
} from '@/keys/supportKey';
import { useSession } from '@/session/SessionProvider';
import { AdminShell, Body, Btn, Card, forTeam, Input, Muted, say, useActions } from '../kit';
import { isSuperAdmin } from '../service';
import { adminSetSupportKey } from './marketService';

const SHORTEST_CODE = 20;

export const DisputeKey = forTeam((t) => t.admDisputeKey, Keys);

function Keys() {
  const { t } = useI18n();
  const uid = useSession().user?.id ?? '';
  const { value, failed, load } = useLoaded(
    useCallback(async () => {
      const [published, mine, isSuper] = await Promise.all([marketSupportKey(true), mySupportKey(uid), isSuperAdmin()]);
      return { published, mine, isSuper };
    }, [uid]),
  );
  // After a failed load it is unknown whether a key is published, so the page doesn't offer to create one.
  const { published, mine, isSuper } = (!failed && value) || {};
  const { busy, run } = useActions(load, errorText);
  const [isCodeShown, setCodeShown] = useState(false);
  const [typed, setTyped] = useState('');

  const create = async () => {
    const worked = await run('create', async () => {
      const { key } = await createSupportKey(uid);
      await adminSetSupportKey(key.kid, key.pub);
    });
    if (worked) setCodeShown(true);
  };
  const take = (wanted: string) =>
    run('import', async () => {
      const key = await importSupportKey(uid, typed, wanted);
      if (key?.kid === wanted) setTyped('');
      else say(key ? t.dkMismatch : t.dkWrong);
    });
  return (
    <AdminShell title={t.admDisputeKey} onRefresh={load}>
      <Muted>{t.dkIntro}</Muted>
      {failed && <Muted>{t.admLoadFailed}</Muted>}
      {published === null && (
        <Card>
          <Body>{t.dkNone}</Body>
          {isSuper ? (
            <Btn icon="key" label={t.dkCreate} busy={busy.has('create')} onPress={create} />
          ) : (
            <Muted>{t.admFirstOnly}</Muted>
          )}
        </Card>
      )}
      {published && published.kid !== mine?.kid && (
        <Card>
          <Body>{t.dkOther}</Body>
          <Input
            label={t.admDisputeKey}
            placeholder="KSK1-…"
            placeholderTextColor={colors.example}
            value={typed}
            onChangeText={setTyped}
            autoCapitalize="none"
            autoCorrect={false}
          />
          <Btn
            label={t.dkImport}
            busy={busy.has('import')}
            disabled={typed.trim().length < SHORTEST_CODE}
            onPress={() => take(published.kid)}
          />
        </Card>
      )}
      {mine && published?.kid === mine.kid && (
        <Card accent={colors.forest}>
          <Text style={styles.active}>{t.dkActive}</Text>
          {isCodeShown ? (
            <BackupCode code={supportBackupCode(mine)} />
          ) : (
            <Btn kind="soft" label={t.dkShowCode} onPress={() => setCodeShown(true)} />
          )}
        </Card>
      )}
    </AdminShell>
  );
}

function BackupCode({ code }: { code: string }) {
  const { t } = useI18n();
  return (
    <>
      <Muted>{t.dkCodeWarn}</Muted>
      <Text selectable style={styles.code}>
        {code}
      </Text>
      <Btn icon="copy" label={t.dkCopy} onPress={() => copyText(code, t)} />
    </>
  );
}

const styles = StyleSheet.create({
  active: { fontFamily: fonts.bodyBold, fontSize: fs(15.5), lineHeight: fs(22), color: colors.forest },
  // In a monospace font l, I and 1 differ, which matters when people copy the code by hand.
  code: { fontFamily: 'monospace', fontSize: fs(17), lineHeight: fs(26), color: colors.ink },
});
