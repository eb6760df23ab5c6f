/*
 * Shows a menu of round icon buttons, either in a sheet window or in place below a composer.
 * Groups become wrapped rows of cells inside one scroll view, and a press goes through `choose`
 * together with the item's action, while closing calls it without one. The measured heights of
 * list and content decide whether the list scrolls or the sheet can be pulled by it. The in-place
 * form has no window around it, so it handles the back button and the focus itself.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '../icons/Icon';
import { Tap } from '../kit/Tap';
import { useLargeText } from '../longWord';
import { colors, fonts, fs, isDark, radius, space } from '../theme';
import { focusFirst } from './browserHelp';
import { SheetWindow } from './SheetWindow';
import { useBack } from './useBack';
import { useChoice } from './useChoice';

export interface GridItem {
  icon: IconName;
  /**
   * Also the React key of the cell, so two items of one group must not share a label.
   */
  label: string;
  /** As #RRGGBB. The circle behind the icon is a translucent version of it. */
  color: string;
  onPress: () => void;
}

export interface GridGroup {
  title?: string;
  highlight?: boolean;
  /**
   * A group without items is left out together with its title, so callers may pass one whose
   * entries are all unavailable.
   */
  items: readonly GridItem[];
}

interface GridSheetProps {
  visible: boolean;
  onClose: () => void;
  groups: readonly GridGroup[];
  /** Renders the grid in place, below a composer, instead of in a window. */
  inline?: boolean;
}

/** A menu of round buttons in groups. */
export function GridSheet({ visible, onClose, groups, inline = false }: GridSheetProps) {
  const choose = useChoice(visible, onClose);
  const [listHeight, setListHeight] = useState(0);
  const [cellsHeight, setCellsHeight] = useState(0);
  // One point of tolerance absorbs rounding in the two measurements. Content of 380.6 in a list of
  // 380 still fits, 382 does not. Scrolling and pulling by the content exclude each other, since
  // both use the same vertical drag.
  const fits = cellsHeight <= listHeight + 1;
  useBack(inline && visible, () => choose());
  const panel = useRef<View>(null);
  // Runs again each time the grid is shown, because in place the component can stay mounted while
  // `visible` changes. In the window, `OpenWindow` sets the focus.
  useEffect(() => {
    if (inline && visible) focusFirst(panel.current);
  }, [inline, visible]);

  const list = (
    <ScrollView
      style={inline ? styles.inlineList : styles.list}
      contentContainerStyle={styles.groups}
      scrollEnabled={!fits}
      bounces={false}
      overScrollMode="never"
      keyboardShouldPersistTaps="handled"
      onLayout={({ nativeEvent }) => setListHeight(nativeEvent.layout.height)}
      onContentSizeChange={(_, height) => setCellsHeight(height)}
    >
      {groups
        .filter((group) => group.items.length)
        .map((group, index) => (
          <View key={index} style={group.highlight && styles.highlight}>
            {!!group.title && (
              <Text role="heading" style={styles.title}>
                {group.title}
              </Text>
            )}
            <View style={styles.cells}>
              {group.items.map((item) => (
                <Cell key={item.label} item={item} onPress={() => choose(item.onPress)} />
              ))}
            </View>
          </View>
        ))}
    </ScrollView>
  );

  // In place the grid disappears at once, without a closing animation. The hooks stand above this
  // return, so they run in the same order in both forms.
  if (inline)
    return visible ? (
      <View ref={panel} style={styles.panel}>
        {list}
      </View>
    ) : null;
  return (
    <SheetWindow visible={visible} onClose={() => choose()} dim={false} style={styles.raised} pullContent={fits}>
      {list}
    </SheetWindow>
  );
}

/** Cell colours are designed for a light background. On a dark one, deep colours keep their hue but become brighter. */
export function brightenOnDark(color: string, dark = isDark): string {
  const parts = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));
  const brightest = Math.max(...parts);
  // Black is returned as it is, which also avoids dividing by zero. Otherwise the strongest
  // channel is raised to 200 and the others by the same factor, which keeps the hue: #1E4632 is
  // 30, 70, 50 and becomes 86, 200, 143, or #56c88f.
  if (!dark || !brightest || brightest >= 200) return color;
  return `#${parts
    .map((part) =>
      Math.round((part * 200) / brightest)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`;
}

function Cell({ item, onPress }: { item: GridItem; onPress: () => void }) {
  // Must stay in the form #RRGGBB, because the circle appends two digits for the opacity. That is
  // why `brightenOnDark` pads each channel to two digits.
  const color = brightenOnDark(item.color);
  const isLarge = useLargeText();
  return (
    <Tap role="button" aria-label={item.label} onPress={onPress} style={[styles.cell, isLarge && styles.wide]}>
      {({ pressed }) => (
        <>
          <View style={[styles.circle, { backgroundColor: `${color}26` }, pressed && styles.pressed]}>
            <Icon name={item.icon} size={26} color={color} />
          </View>
          <Text numberOfLines={2} style={styles.label}>
            {item.label}
          </Text>
        </>
      )}
    </Tap>
  );
}

const styles = StyleSheet.create({
  raised: {
    borderTopWidth: 1,
    borderColor: colors.line,
    elevation: 16,
    boxShadow: '0px -6px 24px rgba(0,0,0,0.16)',
  },
  panel: { backgroundColor: colors.surface, borderTopWidth: StyleSheet.hairlineWidth, borderColor: colors.line },
  list: { flexGrow: 0, flexShrink: 1, maxHeight: 560 },
  inlineList: { flexGrow: 0, maxHeight: 380 },
  groups: { gap: 10, paddingHorizontal: space(3), paddingVertical: space(2) },
  highlight: { backgroundColor: colors.forestTint, borderRadius: radius.lg },
  title: {
    fontFamily: fonts.bodyBold,
    fontSize: fs(12.5),
    color: colors.muted,
    letterSpacing: 0.5,
    textTransform: 'uppercase',
    paddingHorizontal: space(3),
    paddingTop: space(3),
  },
  cells: { flexDirection: 'row', flexWrap: 'wrap' },
  cell: { width: '25%', alignItems: 'center', gap: 7, paddingVertical: space(2.5), borderRadius: radius.md },
  wide: { width: '33.33%' },
  circle: { width: 56, height: 56, borderRadius: 28, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  label: {
    fontFamily: fonts.bodySemi,
    fontSize: fs(12.5),
    lineHeight: fs(16),
    color: colors.ink,
    textAlign: 'center',
    paddingHorizontal: 2,
  },
});
