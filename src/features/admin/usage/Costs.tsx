/*
 * Shows the estimated cost of running the service, the rates behind it and the storage in use.
 * Cost and Storage are separate views that only format figures from the usage report; nothing is
 * fetched or calculated here.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatNumber } from '@/foundation/text/money';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { Badge, Body, Card, KV, Line, Muted } from '../kit';
import { dollars, size } from './formats';
import type { UsageReport } from './usageService';

/**
 * The total is taken from the report and not added up from the lines, so a new kind of cost needs
 * its own line below or the list will no longer explain the total.
 */
export function Cost({ report: { cost, rates } }: { report: UsageReport }) {
  const { t, lang } = useI18n();
  const lines: [string, number][] = [
    [t.admUsageCostCalls, cost.callMinutes],
    [t.admUsageCostCallData, cost.callData],
    [t.admUsageCostStorage, cost.storage],
    [t.admUsageCostDownloads, cost.downloads],
    [t.admUsageCostAi, cost.ai],
    [t.admUsageCostSms, cost.sms],
  ];
  // The rates are listed under their raw names and values, so a new rate appears without a change
  // here. Sorting keeps their order stable and works on the new array from Object.keys, leaving
  // the report untouched.
  return (
    <>
      <Card accent={colors.gold}>
        <Line>
          <Text style={styles.total}>{dollars(cost.total, lang)}</Text>
          <Badge tone="gold" text={t.admUsageEstimate} />
        </Line>
        {lines.map(([label, amount]) => (
          <KV key={label} k={label} v={dollars(amount, lang)} />
        ))}
        <View style={styles.rule} />
        <KV mono k={t.admUsageCostTotal} v={dollars(cost.total, lang)} />
        <Muted>{t.admUsageCostHint}</Muted>
        <Muted>{t.admUsageAllowances}</Muted>
      </Card>
      <Card>
        <Body bold>{t.admUsageRates}</Body>
        {Object.keys(rates)
          .sort()
          .map((name) => (
            <KV mono key={name} k={name} v={String(rates[name])} />
          ))}
      </Card>
    </>
  );
}

/**
 * An unknown group is shown under its own raw name. A Map has no inherited keys, so this holds
 * even for a group called "constructor".
 */
const groupText = (group: string, t: Dictionary): string =>
  new Map([
    ['chat', t.admUsageGroupChat],
    ['status', t.admUsageGroupStatus],
    ['channels', t.admUsageGroupChannels],
    ['photos', t.admUsageGroupPhotos],
    ['backups', t.admUsageGroupBackups],
    ['stickers', t.admUsageGroupStickers],
    ['other', t.admUsageGroupOther],
  ]).get(group) ?? group;

export function Storage({ storage }: Pick<UsageReport, 'storage'>) {
  const { t, lang } = useI18n();
  // Without this exit, missing storage figures would be presented as real ones.
  if (!storage.available) return <Muted>{t.admUsageStorageNone}</Muted>;
  // Used for the overall count and for each group, so both are worded alike. In the list below,
  // the rest object holds a group's figures without its name: the first line shows all its files,
  // the second only the monthly ones.
  const files = (count: number) => t.admUsageStorageFiles(formatNumber(count, lang, 0));
  return (
    <Card>
      <Line>
        <Text style={styles.total}>{size(storage.mb, lang)}</Text>
        <Muted>{files(storage.files)}</Muted>
      </Line>
      {storage.groups.map(({ group, ...of }) => (
        <View key={group}>
          <KV k={groupText(group, t)} v={`${size(of.mb, lang)} · ${files(of.files)}`} />
          <Muted>{t.admUsageStorageMonth(formatNumber(of.monthFiles, lang, 0), size(of.monthMb, lang))}</Muted>
        </View>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  total: { fontFamily: fonts.display, fontSize: fs(28), lineHeight: fs(36), color: colors.ink },
  rule: { height: 1, backgroundColor: colors.line },
});
