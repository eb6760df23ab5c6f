import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/foundation/ui/kit';
import { space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { FineFields } from '../FineFields';
import { Block, Headline, Line } from '../parts';
import { draftOf, type FinesDraft, finesAreValid, finesOf } from '../rules';
import { tontineUpdateRules } from '../tontines';
import type { Changeable } from './shared';

/** Lets the creator change the fines. */
export function Rules({ view: { tontine }, busy, change }: Changeable) {
  const { t } = useI18n();
  const [draft, setDraft] = useState<FinesDraft>();
  const save = (rules: FinesDraft) =>
    change(
      () => tontineUpdateRules(tontine.id, finesOf(rules, tontine.graceHours)),
      () => setDraft(undefined),
    );
  return (
    <Block>
      <Headline>{t.tnRulesTitle}</Headline>
      {draft ? (
        <View style={styles.form}>
          <FineFields draft={draft} amount={tontine.amount} onChange={setDraft} />
          <Line>{t.tnRulesNote}</Line>
          <Button
            label={t.tnSave}
            disabled={!finesAreValid(draft, tontine.amount)}
            busy={busy}
            onPress={() => save(draft)}
          />
        </View>
      ) : (
        <Button variant="ghost" icon="edit" label={t.tnEditRules} onPress={() => setDraft(draftOf(tontine))} />
      )}
    </Block>
  );
}

const styles = StyleSheet.create({ form: { gap: space(4) } });
