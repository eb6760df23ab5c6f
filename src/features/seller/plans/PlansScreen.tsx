/** The plans for sellers, with their features and prices. */
import { useState } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { bpsLabel, myPlan, type PlanTerm, planSubscribe, type SellerPlan } from '@/features/shop';
import { showAlert } from '@/foundation/alerts';
import { SUPPORT_EMAIL } from '@/foundation/backend/settings';
import { money } from '@/foundation/text/money';
import { percent } from '@/foundation/text/units';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Button, Tap } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { labelled } from '@/i18n/labelled';
import { followed } from '@/i18n/listed';
import { toMs } from '@/i18n/times';
import { openMail } from '@/platform/mail';
import { planName } from './planName';
import { PLAN_TERMS, termSaving } from './planPrices';

export function PlansScreen() {
  const { t } = useI18n();
  const { value: plan, failed, load, change } = useLoaded(myPlan);
  return (
    <SettingsPage title={t.planTitle}>
      {plan ? (
        <>
          <CurrentPlan plan={plan} />
          <Comparison plan={plan} />
          {plan.plan !== 'enterprise' && <Pro plan={plan} onChange={(next) => change(() => next)} />}
          <Enterprise contact={plan.contact} />
        </>
      ) : (
        <WaitingScreen failed={failed} retry={load} />
      )}
    </SettingsPage>
  );
}

function dateOf(time: string, lang: string): string {
  try {
    return new Intl.DateTimeFormat(lang, { dateStyle: 'long' }).format(toMs(time));
  } catch {
    return time.slice(0, 10);
  }
}

function CurrentPlan({ plan }: { plan: SellerPlan }) {
  const { t, lang } = useI18n();
  return (
    <View style={[styles.card, styles.current]}>
      <Text style={styles.onDark}>{t.planCurrent}</Text>
      <Text role="heading" style={styles.name}>
        {planName(plan.plan, t)}
      </Text>
      {!!plan.expiresAt && <Text style={styles.onDark}>{`${t.planActiveUntil} ${dateOf(plan.expiresAt, lang)}`}</Text>}
      <Text style={styles.onDark}>{labelled(t.planRowProducts, `${plan.products} / ${plan.productLimit}`, lang)}</Text>
      {plan.commission && (
        <Text style={styles.onDark}>
          {labelled(t.planRowFee, followed(bpsLabel(plan.feeBps, lang), t.planFeeHint, lang), lang)}
        </Text>
      )}
    </View>
  );
}

const NO = '–';
const YES = '✓';
/** In narrower windows, four columns would break the words of most languages. */
const FOUR_COLUMNS = 480;

function Comparison({ plan: { plan, free, pro } }: { plan: SellerPlan }) {
  const { t, lang } = useI18n();
  const isNarrow = useWindowDimensions().width < FOUR_COLUMNS;
  const rowStyle = [styles.row, isNarrow && styles.narrowRow];
  const rows = [
    [t.planRowProducts, String(free.productLimit), String(pro.productLimit), t.planUnlimited],
    [t.planRowFee, bpsLabel(free.feeBps, lang), bpsLabel(pro.feeBps, lang), t.planUnlimited],
    [t.planRowBadge, NO, YES, YES],
    [t.planRowStats, NO, YES, YES],
    [t.planRowCustom, NO, NO, YES],
  ];
  return (
    <View role="table" style={styles.card}>
      <View role="row" style={rowStyle}>
        <View role="columnheader" style={[styles.what, isNarrow && styles.above]} />
        {(['free', 'pro', 'enterprise'] as const).map((name) => (
          <Text
            key={name}
            role="columnheader"
            style={[styles.cell, isNarrow && name === 'pro' && styles.slim, styles.column, name === plan && styles.own]}
          >
            {planName(name, t)}
          </Text>
        ))}
      </View>
      {rows.map(([what, ...cells]) => (
        <View key={what} role="row" style={[rowStyle, styles.line]}>
          <Text role="rowheader" style={[styles.what, isNarrow && styles.above, styles.whatText]}>
            {what}
          </Text>
          {cells.map((cell, at) => (
            <Text key={at} role="cell" style={[styles.cell, isNarrow && at === 1 && styles.slim]}>
              {cell}
            </Text>
          ))}
        </View>
      ))}
    </View>
  );
}

function Pro({ plan, onChange }: { plan: SellerPlan; onChange: (plan: SellerPlan) => void }) {
  const { t, lang } = useI18n();
  const [term, setTerm] = useState<PlanTerm>('quarterly');
  const { busy, run } = useAttempt(t);
  const subscribe = () =>
    run(
      async () => {
        onChange(await planSubscribe(term));
        showAlert('', t.planSubscribed);
      },
      (error) => String((error as Error | null)?.message ?? error).includes('not on sale') && t.planNotOnSale,
    );
  return (
    <View style={[styles.card, styles.offer]}>
      <Text role="heading" style={styles.title}>
        {t.planPro}
      </Text>
      <View role="radiogroup" aria-label={t.planPro} style={styles.terms}>
        {PLAN_TERMS.map((option) => {
          const { id, months, label } = option;
          const price = plan.pro[id] ?? 0;
          const saving = termSaving(plan.pro, option);
          const isChosen = id === term;
          return (
            <Tap
              key={id}
              role="radio"
              aria-checked={isChosen}
              onPress={() => setTerm(id)}
              style={({ pressed }) => [styles.term, isChosen && styles.chosen, pressed && styles.pressed]}
            >
              <Icon
                name={isChosen ? 'checkCircle' : 'circle'}
                size={22}
                color={isChosen ? colors.primary : colors.muted}
              />
              <View style={styles.length}>
                <Text style={styles.strong}>{t[label]}</Text>
                {saving > 0 && <Text style={styles.saving}>{`${t.planSave} ${percent(saving, lang)}`}</Text>}
              </View>
              <View style={styles.price}>
                <Text style={styles.strong}>{isolateNumber(money(price, lang))}</Text>
                {months > 1 && (
                  <Text style={styles.small}>{`${isolateNumber(money(price / months, lang))} ${t.planPerMonth}`}</Text>
                )}
              </View>
            </Tap>
          );
        })}
      </View>
      {plan.testMode && <Body style={styles.note}>{t.planTestNote}</Body>}
      <Button label={plan.plan === 'pro' ? t.planRenew : t.planChoose} busy={busy} onPress={subscribe} />
    </View>
  );
}

function Enterprise({ contact }: { contact: string }) {
  const { t } = useI18n();
  const write = () => {
    const address = contact || SUPPORT_EMAIL;
    openMail(`mailto:${address}?subject=${encodeURIComponent(t.planEnterprise)}`).catch(() => showAlert('', address));
  };
  return (
    <View style={[styles.card, styles.offer]}>
      <Text role="heading" style={styles.title}>
        {t.planEnterprise}
      </Text>
      <Body>{t.planEnterpriseText}</Body>
      <View style={styles.outline}>
        <Button variant="ghost" label={t.planTalk} onPress={write} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: radius.lg, backgroundColor: colors.surface, overflow: 'hidden' },
  current: { gap: space(1), padding: space(5), backgroundColor: '#1F4A3C' },
  onDark: { fontFamily: fonts.body, fontSize: fs(14.5), lineHeight: fs(21), color: '#E6F0EB' },
  name: { fontFamily: fonts.display, fontSize: fs(28), lineHeight: fs(36), color: '#FFFFFF' },
  row: { flexDirection: 'row', alignItems: 'center', gap: space(1), paddingHorizontal: space(3), minHeight: 48 },
  narrowRow: { flexWrap: 'wrap', alignContent: 'center', rowGap: 0, paddingBottom: space(2) },
  line: { borderTopWidth: StyleSheet.hairlineWidth, borderColor: colors.line },
  what: { flex: 1.5, minWidth: 0 },
  above: { flexBasis: '100%' },
  whatText: {
    paddingVertical: space(2),
    fontFamily: fonts.body,
    fontSize: fs(14),
    lineHeight: fs(19),
    color: colors.ink,
  },
  cell: {
    flex: 1,
    minWidth: 0,
    fontFamily: fonts.bodySemi,
    fontSize: fs(13.5),
    lineHeight: fs(18),
    color: colors.inkSoft,
    textAlign: 'center',
  },
  /** The shortest words stand in this column. */
  slim: { flex: 0.5 },
  column: { color: colors.muted },
  own: { color: colors.primary },
  offer: { gap: space(4), padding: space(4) },
  title: { fontFamily: fonts.display, fontSize: fs(21), color: colors.ink },
  terms: { gap: space(2) },
  // On a small phone, longer languages need all the room that is left beside the price.
  term: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2),
    minHeight: 60,
    paddingHorizontal: space(2.5),
    paddingVertical: space(2),
    borderRadius: radius.md,
    borderWidth: 1.5,
    borderColor: colors.line,
  },
  chosen: { borderColor: colors.primary },
  pressed: { backgroundColor: colors.lineSoft },
  // Both can become as narrow as their longest word.
  length: { flexGrow: 1, flexShrink: 1, minWidth: 'auto' },
  price: { flexShrink: 1, minWidth: 'auto', alignItems: 'flex-end' },
  strong: { fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
  saving: { fontFamily: fonts.bodySemi, fontSize: fs(13.5), color: colors.forest },
  small: { fontFamily: fonts.body, fontSize: fs(13), color: colors.muted },
  note: { fontSize: fs(14), lineHeight: fs(20) },
  outline: { borderRadius: radius.lg, borderWidth: 1.5, borderColor: colors.primary },
});
