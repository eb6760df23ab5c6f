/** The filters of the chats tab, including the user's own lists, which can be created, renamed and deleted here. */
import { useIsFocused } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { confirm } from '@/foundation/alerts';
import { Chip, ChipRow } from '@/foundation/ui/Chip';
import { IconButton } from '@/foundation/ui/kit';
import { Sheet } from '@/foundation/ui/sheets';
import { useBack } from '@/foundation/ui/sheets/useBack';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useLast } from '@/foundation/ui/useLast';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import {
  type CustomChatList,
  createList,
  deleteList,
  FAVOURITES,
  LONGEST_NAME,
  renameList,
  useChatLists,
} from './chatLists';
import { FILTERS, type Filter, type Space } from './shownChats';

const NAMES: Partial<Record<Filter, (t: Dictionary) => string>> = {
  all: (t) => t.filterAll,
  unread: (t) => t.filterUnread,
  [FAVOURITES]: (t) => t.favourites,
  groups: (t) => t.filterGroups,
  orders: (t) => t.filterOrders,
  issues: (t) => t.filterIssues,
};

interface FiltersProps {
  space: Space;
  filter: Filter;
  onChoose: (filter: Filter) => void;
}

export function Filters({ space, filter, onChoose }: FiltersProps) {
  const { t } = useI18n();
  const named = useChatLists().filter(({ id }) => id !== FAVOURITES);
  /** The list whose menu is open. */
  const [held, setHeld] = useState<CustomChatList | null>(null);
  const last = useLast(held);
  /** The list being named. A new list has no id yet. */
  const [naming, setNaming] = useState<{ id?: string; name: string } | null>(null);

  const save = () => {
    const name = naming?.name.trim();
    setNaming(null);
    if (!name) return;
    if (naming?.id) renameList(naming.id, name);
    else onChoose(createList(name));
  };
  const askToDelete = ({ id }: CustomChatList) =>
    confirm(t, {
      title: t.deleteList,
      action: t.delete,
      onConfirm: () => {
        deleteList(id);
        onChoose('all');
      },
    });

  return (
    <>
      <View role="radiogroup">
        <ChipRow showsEnd={filter === named.at(-1)?.id}>
          {FILTERS[space].map((id) => (
            <Chip key={id} label={NAMES[id]?.(t) ?? ''} chosen={id === filter} onPress={() => onChoose(id)} />
          ))}
          {named.map((list) => (
            <Chip
              key={list.id}
              label={list.name}
              chosen={list.id === filter}
              onPress={() => onChoose(list.id)}
              onLongPress={() => setHeld(list)}
            />
          ))}
          <Chip icon="plus" iconOnly label={t.newList} onPress={() => setNaming({ name: '' })} />
        </ChipRow>
      </View>
      {naming && <OnBack close={() => setNaming(null)} />}
      {naming && (
        <View style={styles.naming}>
          <TextInput
            autoFocus
            value={naming.name}
            onChangeText={(name) => setNaming({ ...naming, name })}
            onSubmitEditing={save}
            placeholder={t.listName}
            aria-label={t.listName}
            placeholderTextColor={colors.example}
            selectionColor={colors.primary}
            maxLength={LONGEST_NAME}
            returnKeyType="done"
            style={styles.name}
          />
          <IconButton icon="check" label={t.save} onPress={save} color={colors.primary} />
        </View>
      )}
      <Sheet
        visible={!!held}
        onClose={() => setHeld(null)}
        title={last?.name}
        options={[
          { icon: 'edit', label: t.renameList, onPress: () => last && setNaming({ id: last.id, name: last.name }) },
          { icon: 'trash', danger: true, label: t.deleteList, onPress: () => last && askToDelete(last) },
        ]}
      />
    </>
  );
}

/** A component of its own, so that the chips don't rerender each time a chat covers them. */
function OnBack({ close }: { close: () => void }) {
  useBack(useIsFocused(), close);
  return null;
}

const styles = StyleSheet.create({
  naming: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 46,
    marginHorizontal: 16,
    marginVertical: 4,
    paddingStart: 16,
    borderRadius: radius.pill,
    backgroundColor: colors.surface,
  },
  name: {
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingVertical: 6,
    fontFamily: fonts.bodyMedium,
    fontSize: fs(16),
    color: colors.ink,
    outlineWidth: 0,
  },
});
