import { useRef } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { keepKeyboard } from '@/foundation/ui/keepKeyboard';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';

export interface TabOption<T> {
  value: T;
  label: string;
  icon?: IconName;
  /** Replaces the label for screen readers. */
  spoken?: string;
}

interface TabsProps<T> {
  options: readonly TabOption<T>[];
  value: T;
  onChange: (value: T) => void;
  /** Smaller style, for a second row of tabs below another one. */
  small?: boolean;
}

const MARGIN = 8;

/** Row of tabs that scrolls horizontally if it is too wide. */
export function Tabs<T extends string>({ options, value, onChange, small }: TabsProps<T>) {
  const row = useRef<ScrollView>(null);
  const rowWidth = useRef(0);
  /** Where the chosen tab ends. */
  const end = useRef(0);
  const showChosen = () => {
    if (rowWidth.current && end.current > rowWidth.current) {
      row.current?.scrollTo({ x: end.current - rowWidth.current + MARGIN, animated: false });
    }
  };
  return (
    <ScrollView
      ref={row}
      onLayout={({ nativeEvent: { layout } }) => {
        rowWidth.current = layout.width;
        showChosen();
      }}
      horizontal
      role="tablist"
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      style={styles.row}
      contentContainerStyle={styles.tabs}
    >
      {options.map((option) => {
        const isOn = option.value === value;
        const ink = isOn ? (small ? colors.white : colors.primary) : colors.muted;
        return (
          <Tap
            key={option.value}
            {...keepKeyboard}
            role="tab"
            aria-selected={isOn}
            aria-label={option.spoken}
            onLayout={({ nativeEvent: { layout } }) => {
              if (!isOn) return;
              end.current = layout.x + layout.width;
              showChosen();
            }}
            onPress={() => onChange(option.value)}
            style={({ pressed }) => [
              small ? styles.chip : styles.tab,
              isOn && (small ? styles.filled : styles.tinted),
              pressed && styles.pressed,
            ]}
          >
            {option.icon && (
              <View>
                <Icon name={option.icon} size={17} color={ink} />
              </View>
            )}
            <Text numberOfLines={1} style={[styles.label, small && styles.smallLabel, { color: ink }]}>
              {option.label}
            </Text>
          </Tap>
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  row: { flexGrow: 0, flexShrink: 1 },
  tabs: { alignItems: 'center', gap: 4, paddingHorizontal: MARGIN, paddingVertical: 4 },
  tab: {
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 9,
    borderRadius: radius.pill,
    outlineOffset: -2,
  },
  chip: {
    minHeight: 34,
    maxWidth: 160,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: radius.pill,
    borderWidth: 1,
    borderColor: colors.line,
  },
  tinted: { backgroundColor: colors.tint },
  filled: { backgroundColor: colors.primary, borderColor: colors.primary },
  pressed: { opacity: 0.7 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14) },
  smallLabel: { fontSize: fs(13.5) },
});
