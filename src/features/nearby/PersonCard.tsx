import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { NearbyPerson } from './nearbyService';

interface PersonCardProps {
  person: NearbyPerson;
  /** The displayed name. */
  name: string;
  /** The chat with this person is being opened. */
  isOpening: boolean;
  onSayHi: () => void;
  onMore: () => void;
}

export function PersonCard({ person, name, isOpening, onSayHi, onMore }: PersonCardProps) {
  const { t } = useI18n();
  const bands: Record<string, string> = { '< 1 km': t.nearbyBandLt1, '1-2 km': t.nearbyBand1to2 };
  const band = bands[person.band] ?? t.nearbyBand2to5;
  return (
    <View style={styles.card}>
      <View style={styles.person}>
        <Avatar id={person.id} name={name} path={person.avatar_path} size={52} />
        <View role="img" aria-label={`${name}, ${band}`} style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Text style={styles.band}>{band}</Text>
        </View>
      </View>
      <View style={styles.actions}>
        <Tap
          role="button"
          aria-label={t.nearbySayHiTo(name)}
          aria-busy={isOpening}
          aria-disabled={isOpening}
          disabled={isOpening}
          onPress={onSayHi}
          style={({ pressed }) => [styles.hi, pressed && styles.pressed]}
        >
          <Text style={[styles.hiText, isOpening && styles.unseen]}>{t.nearbySayHi}</Text>
          {isOpening && <ActivityIndicator size="small" color={colors.white} style={StyleSheet.absoluteFill} />}
        </Tap>
        <IconButton icon="more" label={t.nearbyMoreFor(name)} onPress={onMore} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // The button wraps, because in some languages it is too long to fit beside the person on a small phone.
  card: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space(3),
    rowGap: space(1),
    marginBottom: space(2),
    paddingVertical: space(3),
    paddingStart: space(4),
    paddingEnd: space(1),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  person: { flexGrow: 1, flexShrink: 1, flexBasis: 160, flexDirection: 'row', alignItems: 'center', gap: space(3) },
  actions: { flexDirection: 'row', alignItems: 'center', gap: space(2), marginStart: 'auto' },
  texts: { flex: 1, gap: 2, alignItems: 'flex-start' },
  name: { maxWidth: '100%', fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: fs(22), color: colors.ink },
  band: { fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(19), color: colors.muted },
  hi: {
    justifyContent: 'center',
    minHeight: 44,
    paddingHorizontal: space(4),
    borderRadius: radius.pill,
    backgroundColor: colors.primary,
  },
  pressed: { opacity: 0.85 },
  hiText: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: colors.white },
  // The invisible text keeps the button's size.
  unseen: { opacity: 0 },
});
