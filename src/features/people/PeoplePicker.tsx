/**
 * A searchable list of people to choose from. There may be thousands, so a row rerenders only when its own tick
 * changes.
 */
import { FlashList, type FlashListRef } from '@shopify/flash-list';
import { memo, type ReactElement, useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { avatarRowStyles } from '@/foundation/ui/AvatarRow';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { hasOwnKeyboard } from '@/foundation/ui/enterKey';
import { Icon } from '@/foundation/ui/icons/Icon';
import { SearchField, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useI18n } from '@/i18n/engine';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { Avatar } from './avatars/Avatar';
import { type PersonEntry, searchPeople } from './usePeople';

interface PeoplePickerProps {
  people: readonly PersonEntry[];
  /**
   * User ids in the order in which they were ticked. A search hides people but keeps their ticks. Without this prop the
   * user chooses a single person with one tap.
   */
  chosen?: readonly string[];
  onChoose: (ids: string[]) => void;
  query: string;
  onQuery: (text: string) => void;
  /** Text for an empty list. */
  empty: string;
  /** A way out of an empty list. */
  emptyAction?: ReactElement;
  /** Label of the search field. By default it asks for a name. */
  label?: string;
  /** Text that tells how many people are ticked. */
  countText?: (count: number) => string;
}

export function PeoplePicker(props: PeoplePickerProps) {
  const { t } = useI18n();
  const {
    people,
    chosen,
    onChoose,
    query,
    onQuery,
    empty,
    emptyAction,
    label = t.searchPeople,
    countText = t.selectedCount,
  } = props;
  const list = useRef<FlashListRef<PersonEntry>>(null);
  /** The largest height so far, so that the content below doesn't move during a search. */
  const [listHeight, setListHeight] = useState(0);
  const isFitted = useDesktop() && listHeight > 0;
  // The typed text shows at once; the rows follow in a deferred render.
  const search = useDeferredValue(query);
  const shown = useMemo(() => searchPeople(people, search), [people, search]);
  const ticked = useMemo(() => chosen && new Set(chosen), [chosen]);

  const latest = useRef({ chosen, onChoose });
  useEffect(() => {
    latest.current = { chosen, onChoose };
  });
  const toggle = useCallback((id: string) => {
    const { chosen, onChoose } = latest.current;
    if (!chosen) return onChoose([id]);
    onChoose(chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id]);
  }, []);

  const renderItem = useCallback(
    ({ item }: { item: PersonEntry }) => <PersonRow person={item} isTicked={ticked?.has(item.id)} toggle={toggle} />,
    [ticked, toggle],
  );

  const type = (text: string) => {
    onQuery(text);
    list.current?.scrollToOffset({ offset: 0, animated: false });
  };

  return (
    <View style={[styles.picker, isFitted && styles.asHighAsItsList]}>
      <SearchField label={label} value={query} onChange={type} autoFocus={hasOwnKeyboard()} />
      {chosen && (
        <Text aria-live="polite" style={[styles.count, chosen.length > 0 && styles.some]}>
          {countText(chosen.length)}
        </Text>
      )}
      <View style={isFitted ? { flexShrink: 1, height: listHeight } : styles.list}>
        <FlashList
          ref={list}
          data={shown}
          keyExtractor={keyOf}
          renderItem={renderItem}
          ListEmptyComponent={
            <EmptyState icon="people" text={empty}>
              {emptyAction}
            </EmptyState>
          }
          maintainVisibleContentPosition={{ disabled: true }}
          keyboardShouldPersistTaps="handled"
          onContentSizeChange={(_, height) => setListHeight((highest) => Math.max(highest, height))}
        />
      </View>
    </View>
  );
}

const keyOf = ({ id }: PersonEntry) => id;

interface PersonRowProps {
  person: PersonEntry;
  isTicked: boolean | undefined;
  toggle: (id: string) => void;
}

const PersonRow = memo(function PersonRow({ person: { id, label, phone }, isTicked, toggle }: PersonRowProps) {
  const number = phone && unbroken(formatPhone(phone));
  const isNumberOnly = label === phone;
  return (
    <Tap
      role={isTicked === undefined ? 'button' : 'checkbox'}
      aria-checked={isTicked}
      onPress={() => toggle(id)}
      style={({ pressed }) => [avatarRowStyles.row, pressed && avatarRowStyles.pressed]}
    >
      <Avatar id={id} name={label} size={46} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={avatarRowStyles.name}>
          {isNumberOnly ? number : label}
        </Text>
        {!!number && !isNumberOnly && <Text style={avatarRowStyles.detail}>{number}</Text>}
      </View>
      {isTicked !== undefined && (
        <View style={[styles.tick, isTicked && styles.ticked]}>
          {isTicked && <Icon name="check" size={16} color={colors.white} strokeWidth={2.8} />}
        </View>
      )}
    </Tap>
  );
});

const styles = StyleSheet.create({
  picker: { flex: 1 },
  // Places a button below the last person instead of at the bottom of the window.
  asHighAsItsList: { flexGrow: 0, flexBasis: 'auto' },
  list: { flex: 1 },
  count: {
    paddingHorizontal: space(4),
    paddingTop: space(3),
    paddingBottom: space(1.5),
    fontFamily: fonts.bodySemi,
    fontSize: fs(14),
    color: colors.muted,
  },
  some: { color: colors.primary },
  // Without this, a name in a script of the other direction would start at the far side.
  texts: { flex: 1, gap: 1, alignItems: 'flex-start' },
  tick: {
    width: 26,
    height: 26,
    borderRadius: 13,
    borderWidth: 1.5,
    borderColor: colors.muted,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ticked: { borderColor: colors.primary, backgroundColor: colors.primary },
});
