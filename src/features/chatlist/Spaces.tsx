import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { countText } from './rowTexts';
import type { Space } from './shownChats';

interface SpacesProps {
  space: Space;
  /** Number of unread chats in each space. */
  counts: Record<Space, number>;
  onChoose: (space: Space) => void;
}

/** The tabs that separate personal chats from buying and selling. */
export function Spaces({ space, counts, onChoose }: SpacesProps) {
  const { t } = useI18n();
  const names = { circle: t.circleTab, market: t.marketTab };
  return (
    <View role="tablist" style={styles.bar}>
      {(['circle', 'market'] as const).map((one) => (
        <Tap
          key={one}
          role="tab"
          aria-selected={one === space}
          onPress={() => onChoose(one)}
          style={[styles.tab, one === space && styles.chosen]}
        >
          <Text numberOfLines={1} style={[styles.name, one === space && styles.chosenName]}>
            {names[one]}
          </Text>
          {counts[one] > 0 && (
            <View style={styles.badge}>
              <Text style={styles.count}>{countText(counts[one])}</Text>
            </View>
          )}
        </Tap>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    marginHorizontal: 16,
    marginVertical: 6,
    padding: 3,
    borderRadius: radius.md,
    backgroundColor: colors.lineSoft,
  },
  tab: {
    // The longer name gets more room, so that large text isn't cut.
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minHeight: 40,
    paddingHorizontal: 8,
    borderRadius: radius.md - 3,
  },
  chosen: { backgroundColor: colors.surface },
  name: { flexShrink: 1, fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.muted },
  chosenName: { color: colors.ink },
  badge: {
    minWidth: fs(19),
    paddingHorizontal: 5,
    borderRadius: fs(10),
    alignItems: 'center',
    backgroundColor: colors.primary,
  },
  count: { fontFamily: fonts.bodyBold, fontSize: fs(11.5), lineHeight: fs(19), color: colors.white },
});
