/** The user's invite code, and the rewards for inviting others. */
import { setStringAsync } from 'expo-clipboard';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { referralLink } from '@/foundation/links/links';
import { latinDigits } from '@/foundation/text/digits';
import { money } from '@/foundation/text/money';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Body, Button, Card, Field, Row, Sep } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { Note, SettingsPage } from '@/foundation/ui/SettingsPage';
import { shareText } from '@/foundation/ui/share';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { labelled } from '@/i18n/labelled';
import { applyReferralCode, progressOf, type ReferralInfo, type ReferralResult, referralInfo } from './referrals';

const COPIED_MS = 1800;
const LONGEST_CODE = 12;

export function InviteScreen() {
  const { t, lang } = useI18n();
  const { value: info, failed, load } = useLoaded(referralInfo);
  if (!info) {
    const isWaiting = info === undefined && !failed;
    return (
      <SettingsPage title={t.invTitle}>
        {isWaiting ? (
          <ActivityIndicator color={colors.primary} />
        ) : (
          <LoadError text={failed ? t.loadError : t.offline} onRetry={load} />
        )}
      </SettingsPage>
    );
  }
  const fcfa = (amount: number) => isolateNumber(money(amount, lang));
  return (
    <SettingsPage title={t.invTitle}>
      <OwnCode code={info.code} />
      <Body style={styles.text}>{t.invRule(fcfa(info.reward), fcfa(info.threshold))}</Body>
      <Card>
        <Progress info={info} fcfa={fcfa} />
        <Sep inset={0} />
        <Row title={t.invPending} right={<Text style={styles.amount}>{fcfa(info.pending)}</Text>} />
        <Sep inset={0} />
        <Row title={t.invPaid} right={<Text style={styles.amount}>{fcfa(info.paid)}</Text>} />
      </Card>
      <Note>{t.invCap(fcfa(info.cap))}</Note>
      {info.test && <Text style={styles.test}>{t.invTest}</Text>}
      {info.referred ? (
        <Body style={styles.text}>{t.invBy(info.referred_by || '—')}</Body>
      ) : (
        info.can_enter && <CodeEntry onDone={load} />
      )}
      <Note>{t.invFine}</Note>
    </SettingsPage>
  );
}

function OwnCode({ code }: { code: string }) {
  const { t, lang } = useI18n();
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(setCopied, COPIED_MS, false);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const copy = () =>
    setStringAsync(code).then(
      () => setCopied(true),
      () => {},
    );
  return (
    <View style={styles.card}>
      <Text style={styles.label}>{t.invCodeLabel}</Text>
      <Text selectable aria-label={labelled(t.invCodeLabel, [...code].join(' '), lang)} style={styles.code}>
        {code}
      </Text>
      <View style={styles.buttons}>
        <Button
          icon="share"
          label={t.invShare}
          onPress={() => shareText(t.invShareText(code, referralLink(code)), t)}
        />
        <Button variant="ghost" icon="copy" label={isCopied ? t.invCopied : t.invCopy} onPress={copy} />
      </View>
    </View>
  );
}

function Progress({ info, fcfa }: { info: ReferralInfo; fcfa: (amount: number) => string }) {
  const { t } = useI18n();
  const percent = Math.round(100 * progressOf(info));
  return (
    <View style={styles.progress}>
      <Text style={styles.counted}>{t.invProgress(fcfa(info.counted), fcfa(info.threshold))}</Text>
      <View
        role="progressbar"
        aria-label={t.invTitle}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        style={styles.track}
      >
        <View style={[styles.bar, { width: `${percent}%` }]} />
      </View>
      <Text style={styles.detail}>{t.invInvited(info.invited)}</Text>
    </View>
  );
}

function CodeEntry({ onDone }: { onDone: () => Promise<void> }) {
  const { t } = useI18n();
  const [code, setCode] = useState('');
  const [result, setResult] = useState<ReferralResult | 'offline'>();
  const { busy, run } = useOneAtATime();
  const problems = {
    bad: t.invBad,
    self: t.invSelf,
    already: t.invAlready,
    late: t.invLate,
    locked: t.invLocked,
    offline: t.offline,
  };
  const apply = () =>
    run(async () => {
      if (!code.trim()) return;
      setResult(undefined);
      const answer = await applyReferralCode(code.trim()).catch(() => 'offline' as const);
      setResult(answer);
      if (answer !== 'ok') return;
      setCode('');
      // Reloads the page, which then shows the inviter instead of this form.
      await onDone();
    });
  return (
    <View style={styles.entry}>
      <Text role="heading" style={styles.title}>
        {t.invHave}
      </Text>
      <Field
        label={t.invEnter}
        error={result && result !== 'ok' ? problems[result] : null}
        value={code}
        onChangeText={(text) => setCode(latinDigits(text).toUpperCase())}
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="off"
        maxLength={LONGEST_CODE}
        blurOnSubmit={false}
        onSubmitEditing={apply}
        style={styles.typed}
      />
      {result === 'ok' && <Body>{t.invOk}</Body>}
      <Button label={t.invApply} disabled={!code.trim()} busy={busy} onPress={apply} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: space(2),
    padding: space(5),
    borderRadius: radius.xl,
    backgroundColor: colors.surface,
  },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.muted },
  code: { fontFamily: fonts.display, fontSize: fs(34), lineHeight: fs(42), letterSpacing: 3, color: colors.ink },
  buttons: { alignSelf: 'stretch', gap: space(1), marginTop: space(2) },
  progress: { gap: space(3), padding: space(4) },
  counted: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.ink },
  track: { height: 8, borderRadius: 4, backgroundColor: colors.lineSoft, overflow: 'hidden' },
  bar: { height: 8, borderRadius: 4, backgroundColor: colors.forest },
  detail: { fontFamily: fonts.body, fontSize: fs(14.5), color: colors.muted },
  amount: { fontFamily: fonts.bodyBold, fontSize: fs(15.5), color: colors.ink },
  text: { marginHorizontal: space(3) },
  test: {
    marginHorizontal: space(3),
    fontFamily: fonts.bodySemi,
    fontSize: fs(14.5),
    lineHeight: fs(20),
    color: colors.primary,
  },
  entry: { gap: space(3), padding: space(4), borderRadius: radius.lg, backgroundColor: colors.surface },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(16.5), color: colors.ink },
  typed: { letterSpacing: 2, writingDirection: 'ltr' },
});
