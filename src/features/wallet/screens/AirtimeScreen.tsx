/** Buys airtime or a data bundle for any phone number. */
import { useState } from 'react';
import { formatNumber, money } from '@/foundation/text/money';
import { inUnit } from '@/foundation/text/units';
import { Chips } from '@/foundation/ui/Chips';
import { Button } from '@/foundation/ui/kit';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { useI18n } from '@/i18n/engine';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { pay } from '../pay';
import { TestBanner } from '../TestBanner';
import { usePaymentsMode } from '../usePaymentsMode';
import { AIRTIME_AMOUNTS, BUNDLES, guessOperator, OPERATORS, type Operator, parsePhoneOrLandline } from './airtime';
import { asTyped, NumberField } from './NumberField';
import { PriceList } from './PriceList';

const OPERATOR_KEYS = Object.keys(OPERATORS) as Operator[];

export function AirtimeScreen({ isData }: { isData: boolean }) {
  const { t, lang } = useI18n();
  const { user } = useSession();
  const mode = usePaymentsMode();
  const [number, setNumber] = useState(() => (user?.phone.startsWith('+237') ? asTyped(user.phone) : ''));
  const [operator, setOperator] = useState<Operator>(() => guessOperator(number) ?? 'mtn');
  const [credit, setCredit] = useState<number>();
  const [bundle, setBundle] = useState<(typeof BUNDLES)[number]>();
  const phone = parsePhoneOrLandline(number);
  const amount = (isData ? bundle?.price : credit) ?? 0;
  const title = isData ? t.svcData : t.svcAirtime;

  const type = (text: string) => {
    setNumber(text);
    setOperator(guessOperator(text) ?? operator);
  };
  const buy = () =>
    pay({
      kind: 'airtime',
      amount,
      details: {
        phone: phone!,
        operator,
        type: isData ? 'data' : 'airtime',
        ...(bundle && { bundle: `${bundle.name} · ${bundle.days}d` }),
      },
      title,
      to: `${OPERATORS[operator].label} · ${unbroken(formatPhone(phone))}`,
    });

  return (
    <SettingsPage title={title}>
      <TestBanner mode={mode} />
      <NumberField label={t.forNumber} value={number} onChangeText={type} />
      <Chips
        label={t.forNumber}
        hidesLabel
        columns={2}
        options={OPERATOR_KEYS.map((value) => ({
          value,
          text: OPERATORS[value].label,
          color: OPERATORS[value].color,
        }))}
        value={operator}
        onChange={setOperator}
      />
      {isData ? (
        <PriceList
          title={t.chooseBundle}
          offers={BUNDLES}
          nameOf={({ size, unit }) => inUnit(formatNumber(size, lang), unit, lang)}
          detailOf={({ days }) => t.validDays(days)}
          chosen={bundle}
          onChoose={setBundle}
        />
      ) : (
        <Chips
          label={t.amount}
          columns={2}
          options={AIRTIME_AMOUNTS.map((value) => ({ value, text: money(value, lang) }))}
          value={credit}
          onChange={setCredit}
        />
      )}
      <Button
        icon="lock"
        label={amount ? t.payAmount(money(amount, lang)) : t.continue}
        // Data bundles only have example prices so far, so they are for sale in test mode only.
        disabled={!amount || !phone || (isData && mode !== 'test')}
        onPress={buy}
      />
    </SettingsPage>
  );
}
