/*
 * Draws daily figures as a row of bars without a chart library, using plain views whose heights
 * are scaled to the highest day. Each day becomes a list of values, one per series, which are
 * summed for the scale and for the two numbers in the heading. Those numbers also form the label
 * for screen readers, since the bars themselves carry no text.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatNumber } from '@/foundation/text/money';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Card } from '../kit';
import { chartValue, dayText } from './formats';
import type { UsageReport, UsageTotals } from './usageService';

/**
 * Height of the highest bar. If the highest day is 200, a value of 50 gets 50 / 200 * 90 = 22.5.
 */
const HEIGHT = 90;
/**
 * Picked by position in the series, for bars and legend alike. There are two, so up to two series
 * can be stacked with a colour each.
 */
const SERIES_COLORS = [colors.forest, colors.gold];

interface ChartProps {
  title: string;
  days: UsageReport['days'];
  /** Stacked from bottom to top. */
  series: (keyof UsageTotals)[];
  /**
   * Labels in the same order as the series, because the colours are matched by position.
   */
  legend?: string[];
}

/** A bar chart with one bar per day. Today's bar has its own colour. */
export function Chart({ title, days, series, legend }: ChartProps) {
  const { t, lang } = useI18n();
  const bars = days.map((day) => series.map((name) => chartValue(day[name])));
  // The height of a whole bar: 30 voice and 12 video minutes give 42.
  const totals = bars.map((values) => values.reduce((sum, value) => sum + value, 0));
  // The leading 0 matters when there are no days, since Math.max without arguments returns
  // -Infinity.
  const highest = Math.max(0, ...totals);
  // The last entry is taken as today, so days must run from oldest to newest. An empty list shows
  // 0.
  const today = t.admUsageChartToday(formatNumber(totals.at(-1) ?? 0, lang));
  const most = t.admUsageChartMax(formatNumber(highest, lang));
  // Only a chart with a single series highlights today. A stacked one keeps its series colours, so
  // they still match the legend.
  const colorOf = (place: number, at: number) =>
    series.length === 1 && at === days.length - 1 ? colors.primary : SERIES_COLORS[place];
  // Values of 0 draw nothing, which also avoids dividing by a highest value of 0. Small values are
  // raised to a height of 2 to stay visible: 1 out of 200 would otherwise be 0.45.
  return (
    <Card>
      <View style={styles.head}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.small}>{`${today} · ${most}`}</Text>
      </View>
      <View role="img" aria-label={`${title}. ${today}. ${most}.`} style={styles.bars}>
        {bars.map((values, at) => (
          <View key={days[at]!.day} style={styles.slot}>
            {values.map(
              (value, place) =>
                value > 0 && (
                  <View
                    key={series[place]}
                    style={{ height: Math.max(2, (value / highest) * HEIGHT), backgroundColor: colorOf(place, at) }}
                  />
                ),
            )}
          </View>
        ))}
      </View>
      {days.length > 0 && (
        <View style={styles.head}>
          <Text style={styles.small}>{dayText(days[0]!.day, lang)}</Text>
          <Text style={styles.small}>{dayText(days.at(-1)!.day, lang)}</Text>
        </View>
      )}
      {legend && (
        <View style={styles.legend}>
          {legend.map((label, place) => (
            <View key={label} style={styles.entry}>
              <View style={[styles.dot, { backgroundColor: SERIES_COLORS[place] }]} />
              <Text style={styles.small}>{label}</Text>
            </View>
          ))}
        </View>
      )}
    </Card>
  );
}

/**
 * The reversed column puts the first series at the bottom of a slot, and the hidden overflow cuts
 * off what the minimum height might push over the top. The extra 1 in the height of bars leaves
 * room for the base line.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: space(3) },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(15), lineHeight: fs(21), color: colors.ink },
  small: { fontFamily: fonts.body, fontSize: fs(12.5), lineHeight: fs(18), color: colors.muted },
  bars: { flexDirection: 'row', gap: 2, height: HEIGHT + 1, borderBottomWidth: 1, borderBottomColor: colors.line },
  slot: {
    flex: 1,
    flexDirection: 'column-reverse',
    height: HEIGHT,
    borderTopLeftRadius: 2,
    borderTopRightRadius: 2,
    backgroundColor: colors.lineSoft,
    overflow: 'hidden',
  },
  legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space(4) },
  entry: { flexDirection: 'row', alignItems: 'center', gap: space(1.5) },
  dot: { width: 10, height: 10, borderRadius: radius.pill },
});
