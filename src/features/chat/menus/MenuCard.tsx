import { useState } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { cutRow, type SheetOption } from '@/foundation/ui/sheets';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';

interface MenuCardProps {
  label: string;
  options: readonly SheetOption[];
  choose: (action: () => void) => void;
}

const ROW = 46;
const TIGHT_ROW = 40;
const PADDING = 6;

export function MenuCard({ label, options, choose }: MenuCardProps) {
  const [room, setRoom] = useState(0);
  const [rowsHeight, setRowsHeight] = useState(0);
  // If the rows don't all fit, they move a little closer together.
  const heightOf = (row: number) => options.length * row + 2 * PADDING;
  const isTight = room < heightOf(ROW) && room >= heightOf(TIGHT_ROW);
  const height = isTight ? room : cutRow(room, rowsHeight, options.length);
  return (
    <ScrollView
      role="menu"
      aria-label={label}
      // The margin replaces the height that is cut off, so that nothing above moves.
      style={[styles.card, height < room && { maxHeight: height, marginBottom: room - height }]}
      contentContainerStyle={styles.rows}
      overScrollMode="never"
      bounces={false}
      onLayout={({ nativeEvent }) => setRoom((held) => Math.max(held, nativeEvent.layout.height))}
      onContentSizeChange={(_, content) => setRowsHeight(content)}
    >
      {options.map(({ label: text, icon, danger, onPress }) => (
        <Tap
          key={text}
          role="menuitem"
          onPress={() => choose(onPress)}
          style={({ pressed }) => [styles.row, isTight && styles.tight, pressed && styles.pressed]}
        >
          {icon && <Icon name={icon} size={21} color={danger ? colors.danger : colors.inkSoft} />}
          <Text style={[styles.label, danger && styles.danger]}>{text}</Text>
        </Tap>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 0,
    flexShrink: 1,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    boxShadow: '0px 4px 18px rgba(0,0,0,0.18)',
  },
  rows: { paddingVertical: PADDING },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: ROW,
    paddingVertical: 8,
    paddingHorizontal: 16,
    outlineOffset: -2,
  },
  tight: { minHeight: TIGHT_ROW, paddingVertical: 4 },
  pressed: { backgroundColor: colors.lineSoft },
  label: { flexShrink: 1, fontFamily: fonts.bodyMedium, fontSize: fs(16), lineHeight: fs(21), color: colors.ink },
  danger: { color: colors.danger },
});
