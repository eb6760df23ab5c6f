import { useMemo, useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { PeoplePicker, PeopleSheet, PeopleSheetBar, useContacts, usePeople } from '@/features/people';
import { Row, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

interface InvitePickerProps {
  visible: boolean;
  /** The user and the members of the call's chat. */
  exclude: ReadonlySet<string>;
  onClose: () => void;
  onAdd: (ids: string[]) => void;
}

/** A sheet for adding people to the running call. */
export function InvitePicker({ visible, exclude, onClose, onAdd }: InvitePickerProps) {
  return (
    <PeopleSheet visible={visible} onClose={onClose}>
      <Choice exclude={exclude} onClose={onClose} onAdd={onAdd} />
    </PeopleSheet>
  );
}

function Choice({ exclude, onClose, onAdd }: Omit<InvitePickerProps, 'visible'>) {
  const { t } = useI18n();
  const [chosen, setChosen] = useState<string[]>([]);
  const [query, setQuery] = useState('');
  const everybody = usePeople();
  const { status, allow } = useContacts();
  const people = useMemo(() => everybody.filter(({ id }) => !exclude.has(id)), [everybody, exclude]);
  const none = chosen.length === 0;
  return (
    <>
      <PeopleSheetBar title={none ? t.addToCall : `${t.addToCall} (${chosen.length})`} onClose={onClose}>
        <Tap
          role="button"
          aria-disabled={none}
          disabled={none}
          onPress={() => onAdd(chosen)}
          style={({ pressed }) => [styles.add, none && styles.faded, pressed && styles.pressed]}
        >
          <Text style={styles.addText}>{t.add}</Text>
        </Tap>
      </PeopleSheetBar>
      {status === 'ask' && <Row icon="people" title={t.allowContactsToAdd} onPress={allow} />}
      <PeoplePicker
        people={people}
        chosen={chosen}
        onChoose={setChosen}
        query={query}
        onQuery={setQuery}
        label={t.searchNameOrNumber}
        empty={query.trim() ? t.noResults : t.noOneToAdd}
      />
    </>
  );
}

const styles = StyleSheet.create({
  add: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: space(5),
    borderRadius: radius.pill,
    backgroundColor: colors.primary,
  },
  faded: { opacity: 0.4 },
  pressed: { opacity: 0.8 },
  addText: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.white },
});
