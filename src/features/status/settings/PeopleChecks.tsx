/** Settings page with a checklist of people, which may have thousands of rows. */
import { FlashList } from '@shopify/flash-list';
import { memo, type ReactElement, useCallback, useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Screen, Tap, TopBar } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';

export interface Choosable {
  id: string;
  name: string;
  photo: string | null;
}

interface PeopleChecksProps {
  title: string;
  header: ReactElement;
  footer?: ReactElement;
  people: readonly Choosable[];
  ticked: readonly string[];
  /** Must be a stable function, or all rows rerender. */
  onToggle: (id: string) => void;
  /** Ticked people are excluded from something, so the ticks are red. */
  danger?: boolean;
}

/** Removes the id from the list, or adds it at the end. */
export const toggled = (ids: readonly string[], id: string): string[] =>
  ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];

export function PeopleChecks({ title, header, footer, people, ticked, onToggle, danger = false }: PeopleChecksProps) {
  const chosen = useMemo(() => new Set(ticked), [ticked]);
  const renderItem = useCallback(
    ({ item }: { item: Choosable }) => (
      <PersonCheck person={item} isTicked={chosen.has(item.id)} danger={danger} onToggle={onToggle} />
    ),
    [chosen, danger, onToggle],
  );
  return (
    <Screen>
      <View style={styles.column}>
        <TopBar title={title} />
        <FlashList
          data={people}
          keyExtractor={({ id }) => id}
          renderItem={renderItem}
          ListHeaderComponent={<View style={styles.header}>{header}</View>}
          ListFooterComponent={footer && <View style={styles.footer}>{footer}</View>}
          maintainVisibleContentPosition={{ disabled: true }}
          contentContainerStyle={styles.content}
        />
      </View>
    </Screen>
  );
}

interface PersonCheckProps {
  person: Choosable;
  isTicked: boolean;
  danger: boolean;
  onToggle: (id: string) => void;
}

const PersonCheck = memo(function PersonCheck({ person, isTicked, danger, onToggle }: PersonCheckProps) {
  const { id, name, photo } = person;
  const color = danger ? colors.danger : colors.primary;
  return (
    <Tap
      role="checkbox"
      aria-checked={isTicked}
      onPress={() => onToggle(id)}
      style={({ pressed }) => [styles.person, pressed && styles.pressed]}
    >
      <Avatar id={id} name={name} path={photo} size={40} />
      <Text numberOfLines={1} style={styles.name}>
        {name}
      </Text>
      <Icon name={isTicked ? 'checkCircle' : 'circle'} size={22} color={isTicked ? color : colors.muted} />
    </Tap>
  );
});

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 640, alignSelf: 'center' },
  header: { gap: space(5), padding: space(4), paddingBottom: space(1) },
  footer: { padding: space(4) },
  content: { paddingBottom: space(6) },
  person: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 58,
    // Aligns the row with the heading above and with the check marks of the cards.
    paddingStart: space(7),
    paddingEnd: space(8),
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  name: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
});
