import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { NETWORK_KEYS, NETWORKS, type Network } from './networks';

interface NetworkChoiceProps {
  label: string;
  value: Network;
  onChange: (network: Network) => void;
}

export function NetworkChoice({ label, value, onChange }: NetworkChoiceProps) {
  return (
    <View role="radiogroup" aria-label={label}>
      <Text style={styles.title}>{label}</Text>
      <View style={styles.row}>
        {NETWORK_KEYS.map((key) => {
          const { label: name, color } = NETWORKS[key];
          const checked = key === value;
          return (
            <Tap
              key={key}
              role="radio"
              aria-checked={checked}
              onPress={() => onChange(key)}
              style={({ pressed }) => [styles.chip, checked && { borderColor: color }, pressed && styles.pressed]}
            >
              <View style={[styles.dot, { backgroundColor: color }]} />
              <Text style={styles.name}>{name}</Text>
            </Tap>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  title: { marginBottom: 6, fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: space(2) },
  chip: {
    flexGrow: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    paddingHorizontal: space(3),
    borderRadius: radius.md,
    borderWidth: 2,
    borderColor: colors.line,
  },
  pressed: { opacity: 0.8 },
  dot: { width: 14, height: 14, borderRadius: 7 },
  name: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.ink },
});
