import { useEffect, useMemo, useState } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { PeoplePicker, usePeople } from '@/features/people';
import { IconButton } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { refresh } from '@/messaging/list/chatList';

interface ContactPickerProps {
  visible: boolean;
  onClose: () => void;
  onPick: (contact: { name: string; phone: string }) => void;
}

/** A sheet to choose whose contact card to send, for devices without an address book. */
export function ContactPicker({ visible, onClose, onPick }: ContactPickerProps) {
  return (
    <SheetWindow visible={visible} onClose={onClose} style={styles.sheet}>
      <Choice onClose={onClose} onPick={onPick} />
    </SheetWindow>
  );
}

function Choice({ onClose, onPick }: Omit<ContactPickerProps, 'visible'>) {
  const { t } = useI18n();
  const [query, setQuery] = useState('');
  const { height } = useWindowDimensions();
  const everybody = usePeople();
  // People's numbers become visible with their first message, which doesn't load the chat list again.
  useEffect(() => void refresh(), []);
  // A card without a number would be useless.
  const people = useMemo(() => everybody.filter(({ phone }) => phone), [everybody]);
  const pick = ([id]: string[]) => {
    const person = people.find((one) => one.id === id);
    if (person) onPick({ name: person.label === person.phone ? '' : person.label, phone: person.phone });
  };
  return (
    <View style={[styles.content, { height: 0.82 * height }]}>
      <View style={styles.bar}>
        <IconButton icon="close" label={t.cancel} onPress={onClose} />
        <Text role="heading" numberOfLines={1} style={styles.title}>
          {t.contactCard}
        </Text>
      </View>
      <PeoplePicker people={people} onChoose={pick} query={query} onQuery={setQuery} empty={t.noResults} />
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
});
