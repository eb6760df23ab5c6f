/*
 * Shows a list of options as rows in a sheet window, below a title and header that don't scroll.
 * The same component serves as a plain menu, a choice of one among several, or a menu with
 * switches; which one follows from the `checked` values of the options. A pressed row passes its
 * action to `choose`, and closing the window calls `choose` without one. Measured heights decide
 * whether the list scrolls and where it is cut off.
 */
import { type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon, type IconName } from '../icons/Icon';
import { walkedList } from '../kit/keys';
import { Tap } from '../kit/Tap';
import { colors, fonts, fs, radius, space } from '../theme';
import { useDesktop } from '../wideLayout';
import { cutRow } from './cutRow';
import { SheetWindow } from './SheetWindow';
import { useChoice } from './useChoice';

/** Width of the menu in a wide window. */
const WIDTH = 330;
/** The list scrolls when it is higher than this. A menu in a wide window has the window's height, without this rest. */
const MAX_LIST_HEIGHT = 520;
/**
 * Subtracted from the window's height only. A long title or header can take more than this, and
 * then the list shrinks to stay inside the panel.
 */
const AROUND_LIST = 60;

export interface SheetOption {
  /**
   * May occur twice in one menu, as the row's key also contains its index.
   */
  label: string;
  hint?: string;
  icon?: IconName;
  /**
   * Changes only the colours of icon and label. A confirmation, if needed, belongs in `onPress`.
   */
  danger?: boolean;
  /** If given, true or false, the row is one of several to choose from. Among other rows, it turns something on and off. */
  checked?: boolean;
  onPress: () => void;
}

export interface SheetProps {
  visible: boolean;
  onClose: () => void;
  /**
   * Also names the radio group for screen readers when all options have `checked`.
   */
  title?: string;
  header?: ReactNode;
  options: readonly SheetOption[];
}

/** The app's list menu, which slides up from the bottom. */
export function Sheet({ visible, onClose, title, header, options }: SheetProps) {
  const choose = useChoice(visible, onClose);
  const [listHeight, setListHeight] = useState(0);
  const [rowsHeight, setRowsHeight] = useState(0);
  // Both heights start at 0, so the list counts as fitting until it is measured. After that, a
  // list that is cut off scrolls, and the sheet can be pulled only by its top part.
  const fits = rowsHeight <= listHeight + 1;
  const { height: windowHeight } = useWindowDimensions();
  // Handed to `cutRow` as the limit: 12 rows of 56 points need 672, more than the 520 of a narrow
  // window, so the list becomes 476 high and shows 8.5 rows. Rows that need no more than the limit
  // leave it unchanged.
  const room = useDesktop() ? windowHeight - AROUND_LIST : MAX_LIST_HEIGHT;
  // One option without `checked` is enough to make this false, and then the options that have it
  // become checkboxes. False counts as given, so a choice with nothing selected yet is still a
  // radio group.
  const isChoice = options.every(({ checked }) => checked !== undefined);
  const top = (
    <>
      {!!title && (
        <Text role="heading" numberOfLines={2} style={styles.title}>
          {title}
        </Text>
      )}
      {header}
    </>
  );
  return (
    <SheetWindow visible={visible} onClose={() => choose()} top={top} pullContent={fits} width={WIDTH}>
      <ScrollView
        {...walkedList}
        role={isChoice ? 'radiogroup' : undefined}
        aria-label={isChoice ? title : undefined}
        style={[styles.list, { maxHeight: cutRow(room, rowsHeight, options.length) }]}
        contentContainerStyle={styles.rows}
        scrollEnabled={!fits}
        bounces={false}
        overScrollMode="never"
        onLayout={({ nativeEvent }) => setListHeight(nativeEvent.layout.height)}
        onContentSizeChange={(_, height) => setRowsHeight(height)}
      >
        {options.map((option, index) => (
          <Row
            key={`${index}.${option.label}`}
            option={option}
            isChoice={isChoice}
            onPress={() => choose(option.onPress)}
          />
        ))}
      </ScrollView>
    </SheetWindow>
  );
}

interface RowProps {
  option: SheetOption;
  isChoice: boolean;
  onPress: () => void;
}

/**
 * In a browser, the row with `aria-checked` true gets the focus when the sheet opens, so the
 * keyboard starts at the current choice.
 */
function Row({ option, isChoice, onPress }: RowProps) {
  // `checked` has three states: undefined makes a plain button without `aria-checked`, false an
  // unselected row without the tick, and true a row with it.
  const { label, hint, icon, danger, checked } = option;
  return (
    <Tap
      role={checked === undefined ? 'button' : isChoice ? 'radio' : 'checkbox'}
      aria-checked={checked}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {icon && (
        <View style={styles.iconBox}>
          <Icon name={icon} size={21} color={danger ? colors.danger : colors.primary} />
        </View>
      )}
      <View style={styles.texts}>
        <Text style={[styles.label, danger && styles.danger]}>{label}</Text>
        {!!hint && <Text style={styles.hint}>{hint}</Text>}
      </View>
      {checked && <Icon name="check" size={22} color={colors.primary} strokeWidth={2.4} />}
    </Tap>
  );
}

const styles = StyleSheet.create({
  title: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    fontFamily: fonts.bodyBold,
    fontSize: fs(15),
    color: colors.muted,
    paddingHorizontal: space(6),
    paddingTop: space(1),
    paddingBottom: space(2),
  },
  list: { flexGrow: 0, flexShrink: 1 },
  rows: { paddingHorizontal: space(3) },
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3.5),
    paddingHorizontal: space(3),
    paddingVertical: space(2),
    borderRadius: radius.md,
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  iconBox: {
    width: 40,
    height: 40,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  // Aligns a text with the start of the row, even if its script runs in the other direction.
  texts: { flex: 1, gap: 2, alignItems: 'flex-start' },
  label: { maxWidth: '100%', fontFamily: fonts.bodySemi, fontSize: fs(16.5), color: colors.ink },
  danger: { color: colors.danger },
  hint: { maxWidth: '100%', fontFamily: fonts.body, fontSize: fs(13), color: colors.muted },
});
