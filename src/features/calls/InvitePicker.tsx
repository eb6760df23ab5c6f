import { useMemo, useState } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { PeoplePicker, useContacts, usePeople } from '@/features/people';
import { IconButton, Row, Tap } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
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
    <SheetWindow visible={visible} onClose={onClose} style={styles.sheet}>
      <Choice exclude={exclude} onClose={onClose} onAdd={onAdd} />
    </SheetWindow>
  );
}

function Choice({ exclude, onClose, onAdd }: Omit<InvitePickerProps, 'visible'>) {
  const { t } = useI18n();
  const [chosen, setChosen] = useState<string[]>([]);
  const [query, setQuery] = useState('');
  const { height } = useWindowDimensions();
  const everybody = usePeople();
  const { status, allow } = useContacts();
  const people = useMemo(() => everybody.filter(({ id }) => !exclude.has(id)), [everybody, exclude]);
  const none = chosen.length === 0;
  return (
    <View style={[styles.content, { height: 0.82 * height }]}>
      <View style={styles.bar}>
        <IconButton icon="close" label={t.cancel} onPress={onClose} />
        <Text role="heading" numberOfLines={1} style={styles.title}>
          {none ? t.addToCall : `${t.addToCall} (${chosen.length})`}
        </Text>
        <Tap
          role="button"
          aria-disabled={none}
          disabled={none}
          onPress={() => onAdd(chosen)}
          style={({ pressed }) => [styles.add, none && styles.faded, pressed && styles.pressed]}
        >
          <Text style={styles.addText}>{t.add}</Text>
        </Tap>
      </View>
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
    </View>
  );
}

const styles = StyleSheet.create({
  // The search field has the default colour of sheets and would be invisible on it.
  sheet: { backgroundColor: colors.ground },
  content: { flexShrink: 1 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(1),
    paddingHorizontal: space(2),
    paddingBottom: space(2),
  },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(18), color: colors.ink },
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
