/*
 * Shows the team how much the app is used, what that costs and what it earns. Three requests load
 * independently. The usage request controls the spinner and the error card, while revenue and
 * engagement simply appear when they have data. Report spreads the loaded usage over the totals,
 * costs, storage and charts, and the figures pass through shared tile and number helpers on the
 * way to the screen.
 */
import { StyleSheet, View } from 'react-native';
import { errorText } from '@/foundation/errors';
import { formatNumber, money } from '@/foundation/text/money';
import { useLoaded } from '@/foundation/timing/useLoaded';
import type { IconName } from '@/foundation/ui/icons/Icon';
import { colors, space } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { AdminShell, Badge, Body, Btn, Card, failureText, forTeam, Line, Muted, Section, Spinner, Stat } from '../kit';
import { Chart } from './Chart';
import { Cost, Storage } from './Costs';
import {
  adminEngagement,
  adminRevenue,
  adminUsage,
  type EngagementReport,
  type RevenueReport,
  type UsageReport,
  type UsageTotals,
} from './usageService';

/** Keeps the default time limit. */
const loadUsage = () => adminUsage();

/**
 * Usage is a function declaration and therefore hoisted, so it can be passed here above its
 * definition.
 */
export const AdminUsage = forTeam((t) => t.admUsage, Usage);

function Usage() {
  const { t } = useI18n();
  // The loader is defined outside the component, so it is the same function on every render.
  const usage = useLoaded(loadUsage);
  // Sections whose data fails to load are left out.
  const revenue = useLoaded(adminRevenue);
  const engagement = useLoaded(adminEngagement);
  // Refresh and the retry button both start all three requests together, so a retry after a usage
  // error also renews revenue and engagement.
  const load = () => Promise.all([revenue.load(), engagement.load(), usage.load()]);
  const { failed, error } = usage;
  // Stays false unless the usage request failed. A timeout gets its own text, other errors go
  // through failureText. The error card and the report have separate conditions, so an error does
  // not by itself hide figures that are still held; the spinner needs both to be absent.
  const problem = failed && (errorText(error) === 'timeout' ? t.admUsageTimeout : failureText(error, t));
  return (
    <AdminShell title={t.admUsage} isText onRefresh={load}>
      <Muted>{t.admUsageIntro}</Muted>
      {problem && (
        <Card accent={colors.danger}>
          <Body>{problem}</Body>
          <Btn kind="soft" icon="refresh" label={t.admUsageRetry} onPress={load} />
        </Card>
      )}
      {!usage.value && !problem && <Spinner />}
      {revenue.value && <Revenue report={revenue.value} />}
      {engagement.value && <Engagement report={engagement.value} />}
      {usage.value?.todayRow && <Report report={usage.value} today={usage.value.todayRow} />}
    </AdminShell>
  );
}

/**
 * The label is also the React key, so labels within one group of tiles must differ.
 */
const Tiles = ({ tiles }: { tiles: [label: string, value: string, icon?: IconName][] }) => (
  <View style={styles.tiles}>
    {tiles.map(([label, value, icon]) => (
      <Stat key={label} label={label} value={value} icon={icon} />
    ))}
  </View>
);

/**
 * Fees are amounts and go through money. The two plan figures are whole counts, hence 0 decimals.
 */
function Revenue({ report }: { report: RevenueReport }) {
  const { t, lang } = useI18n();
  return (
    <Section title={t.admRevenueTitle}>
      <Tiles
        tiles={[
          [t.admRevenueFees, money(report.feesMonth, lang)],
          [t.admRevenueFeesAll, money(report.feesAll, lang)],
        ]}
      />
      <Tiles
        tiles={[
          [t.planPro, formatNumber(report.pro, lang, 0)],
          [t.planEnterprise, formatNumber(report.enterprise, lang, 0)],
        ]}
      />
      <Muted>{t.admRevenueHint}</Muted>
    </Section>
  );
}

/**
 * All tiles come from week. The period before supplies only its active figure, for the comparison
 * below the tiles.
 */
function Engagement({ report: { week, before } }: { report: EngagementReport }) {
  const { t, lang } = useI18n();
  // The last argument is the number of decimals, as these figures are whole counts.
  const count = (value: number) => formatNumber(value, lang, 0);
  return (
    <Section title={t.admEngTitle}>
      <Tiles
        tiles={[
          [t.admEngActive, count(week.active), 'people'],
          [t.admEngMessagers, count(week.messagers)],
        ]}
      />
      <Tiles
        tiles={[
          [t.admEngEngaged, count(week.engaged)],
          [t.admEngCalls, count(week.calls)],
        ]}
      />
      <Tiles
        tiles={[
          [t.admEngStatuses, count(week.statuses)],
          [t.admEngOrders, count(week.orders)],
        ]}
      />
      <Muted>{t.admEngBefore(before.active)}</Muted>
      <Muted>{t.admEngHint}</Muted>
    </Section>
  );
}

/**
 * One entry per tile: the field to read, its label, the decimals and the icon. Minutes and
 * megabytes get one decimal, counts none. The order here is the order on screen, and "active" must
 * stay first because Totals inserts a tile directly after it. It is a function because the labels
 * depend on the current language.
 */
const tilesOf = (t: Dictionary): [keyof UsageTotals, string, decimals: number, IconName][] => [
  ['active', t.admUsageActive, 0, 'people'],
  ['messages', t.admUsageMessages, 0, 'chat'],
  ['calls', t.admUsageCalls, 0, 'phone'],
  ['voiceMin', t.admUsageVoiceMin, 1, 'phone'],
  ['videoMin', t.admUsageVideoMin, 1, 'video'],
  ['participantMin', t.admUsageParticipantMin, 1, 'group'],
  ['uploads', t.admUsageUploads, 0, 'image'],
  ['uploadMb', t.admUsageUploadMb, 1, 'storage'],
  ['ai', t.admUsageAi, 0, 'sparkle'],
  ['sms', t.admUsageSms, 0, 'sms'],
];

/** `opened` is the number of people who opened the app, if known. */
function Totals({ totals, opened }: { totals: UsageTotals; opened?: number }) {
  const { t, lang } = useI18n();
  // A field missing from the totals is shown as 0, so the tiles keep their places.
  const tiles = tilesOf(t).map(([field, label, decimals, icon]): [string, string, IconName] => [
    label,
    formatNumber(totals[field] ?? 0, lang, decimals),
    icon,
  ]);
  // Inserts at index 1 and removes nothing, so the ten tiles become eleven with the new one
  // second. The check is against undefined, so a known count of 0 is still shown. The monthly
  // totals pass no value and stay at ten.
  if (opened !== undefined) tiles.splice(1, 0, [t.admUsageActiveNow, formatNumber(opened, lang, 0), 'wave']);
  return <Tiles tiles={tiles} />;
}

/**
 * The row for today comes in separately because the report's own field may be null. Usage checks
 * it before rendering this, so the type here can exclude null.
 */
function Report({ report, today }: { report: UsageReport; today: NonNullable<UsageReport['todayRow']> }) {
  const { t } = useI18n();
  // The same days feed every chart below, so all of them cover the same dates.
  const { days, month } = report;
  return (
    <>
      {report.alerts.length > 0 && <Alerts alerts={report.alerts} />}
      <Section title={t.admUsageToday}>
        <Totals totals={today} opened={today.activeNow} />
      </Section>
      <Section title={t.admUsageMonth}>
        <Totals totals={month} />
        <Muted>{t.admUsageActiveHint}</Muted>
        <Muted>{t.admUsageParticipantHint}</Muted>
        <Muted>{t.admUsageSmsHint}</Muted>
      </Section>
      <Section title={t.admUsageCost}>
        <Cost report={report} />
      </Section>
      <Section title={t.admUsageStorage}>
        <Storage storage={report.storage} />
      </Section>
      <Section title={t.admUsageLast30}>
        <Chart title={t.admUsageActive} days={days} series={['active']} />
        <Chart title={t.admUsageMessages} days={days} series={['messages']} />
        <Chart
          title={t.admUsageCallMin}
          days={days}
          series={['voiceMin', 'videoMin']}
          legend={[t.admUsageVoiceMin, t.admUsageVideoMin]}
        />
        <Chart title={t.admUsageParticipantMin} days={days} series={['participantMin']} />
        <Chart title={t.admUsageUploadMb} days={days} series={['uploadMb']} />
        <Chart title={t.admUsageAi} days={days} series={['ai']} />
        <Chart title={t.admUsageSms} days={days} series={['sms']} />
      </Section>
    </>
  );
}

/**
 * Report renders this only when there is at least one alert, so the card never stands empty. The
 * key of an alert selects its sentence and is the React key too, so a key may occur only once in
 * the list.
 */
function Alerts({ alerts }: Pick<UsageReport, 'alerts'>) {
  const { t, lang } = useI18n();
  // The values are functions that take the two formatted numbers, first today's and then avg7. A
  // key that is not in the map falls back to the AI sentence, so a new kind of alert needs an
  // entry here to get its own wording.
  const texts = new Map([
    ['calls', t.admUsageAlertCalls],
    ['uploads', t.admUsageAlertUploads],
  ]);
  return (
    <Card accent={colors.danger}>
      <Line>
        <Badge tone="warn" text={t.admUsageToday} />
        <Body bold>{t.admUsageAlertTitle}</Body>
      </Line>
      {alerts.map(({ key, today, avg7 }) => (
        <Body key={key}>
          {(texts.get(key) ?? t.admUsageAlertAi)(formatNumber(today, lang), formatNumber(avg7, lang))}
        </Body>
      ))}
      <Muted>{t.admUsageAlertHint}</Muted>
    </Card>
  );
}

/**
 * Wrapping moves tiles that do not fit onto the next row, with the same gap in both directions.
 */
const styles = StyleSheet.create({ tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: space(2) } });
