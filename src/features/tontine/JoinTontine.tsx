/** Joins a tontine with the code that a member sent, after reading its terms. */
import { router, useNavigation } from 'expo-router';
import { useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { money } from '@/foundation/text/money';
import { percent } from '@/foundation/text/units';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Button } from '@/foundation/ui/kit';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { useI18n } from '@/i18n/engine';
import { CodeField } from './CodeField';
import { Block, Headline, Line, TestNotice } from './parts';
import { cleanCode } from './rules';
import { type Share, ShareChoice } from './ShareChoice';
import { dueRange, freqText, termsText, titleOf, tontineErrorText, when } from './texts';
import { type TontinePreview, tontineJoin, tontinePreview } from './tontines';

const ONE: Share = { hands: 1, mult: 1 };
const open = (id: string) => router.replace(`/tontine/${id}`);

export function JoinTontine({ code: given = '' }: { code?: string }) {
  const { t, lang } = useI18n();
  const navigation = useNavigation();
  const [code, setCode] = useState(() => cleanCode(given, 8));
  /**
   * Result of the last search. `found` is null if no tontine has the code.
   * The screen ignores the result once the user has typed another code.
   */
  const [answer, setAnswer] = useState<{ code: string; found: TontinePreview | null }>();
  const found = answer?.code === code ? answer.found : undefined;
  const [share, setShare] = useState(ONE);
  const { busy, run } = useOneAtATime();

  const type = (text: string) => {
    setCode(text);
    setAnswer(undefined);
    setShare(ONE);
  };
  const find = () => {
    if (code.length < 4) return;
    run(async () => {
      try {
        setAnswer({ code, found: await tontinePreview(code) });
      } catch {
        showAlert('', t.tnErrGeneric);
      }
    });
  };
  const join = (terms: TontinePreview) =>
    run(async () => {
      try {
        const id = await tontineJoin(terms, code, share);
        // The user may have left this screen while the request was running.
        if (navigation.isFocused()) open(id);
      } catch (error) {
        showAlert('', tontineErrorText(error, t));
        // It may have started, be full, or have other fines by now.
        setAnswer({ code, found: await tontinePreview(code).catch(() => terms) });
      }
    });

  return (
    <SettingsPage title={t.tnJoinTitle}>
      <CodeField value={code} onChange={type} most={8} onSubmit={find} />
      <Button
        variant={found ? 'ghost' : 'primary'}
        label={t.tnFind}
        disabled={code.length < 4 || busy}
        busy={busy && found === undefined}
        onPress={find}
      />
      {found === null && <Line>{t.tnCodeNotFound}</Line>}
      {found && (
        <Block>
          <Terms tontine={found} />
          {found.test && <TestNotice />}
          {found.joined ? (
            <>
              <Line strong>{t.tnAlready}</Line>
              <Button label={t.tnOpen} onPress={() => open(found.id)} />
            </>
          ) : found.status !== 'forming' ? (
            <Line strong>{t.tnErrStarted}</Line>
          ) : (
            <>
              {(found.maxHands > 1 || found.maxMult > 1) && (
                <>
                  <Headline>{t.tnYourShare}</Headline>
                  <ShareChoice
                    most={{ hands: found.maxHands, mult: found.maxMult }}
                    share={share}
                    onChange={setShare}
                  />
                </>
              )}
              <Line>{t.tnConsent(dueRange(found, share, lang), freqText(found.freq, t))}</Line>
              <Button label={t.tnJoinBtn} busy={busy} onPress={() => join(found)} />
            </>
          )}
        </Block>
      )}
    </SettingsPage>
  );
}

function Terms({ tontine }: { tontine: TontinePreview }) {
  const { t, lang } = useI18n();
  const { members, max, startAt, note } = tontine;
  const { fineMode, fineValue, graceHours, fineAbsent, fineLate, maxHands, maxMult } = tontine;
  const inMoney = (value: number) => money(value, lang);
  return (
    <>
      <Headline>{titleOf(tontine)}</Headline>
      <Line strong>{termsText(tontine, t, lang)}</Line>
      <Line>{t.tnMembersOf(members, max)}</Line>
      <Line>{t.tnStartsOn(when(startAt, lang, true))}</Line>
      {!!note && <Line strong>{note}</Line>}
      <Line>
        {fineMode === 'none'
          ? t.tnFineNoneLine
          : t.tnFineLine(fineMode === 'fixed' ? inMoney(fineValue) : percent(fineValue, lang), graceHours)}
      </Line>
      {(fineAbsent > 0 || fineLate > 0) && <Line>{t.tnMeetFineLine(inMoney(fineAbsent), inMoney(fineLate))}</Line>}
      {(maxHands > 1 || maxMult > 1) && <Line>{t.tnHandsLine(maxHands, maxMult)}</Line>}
    </>
  );
}
