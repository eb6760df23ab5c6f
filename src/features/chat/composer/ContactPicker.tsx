import { useEffect, useMemo, useState } from 'react';
import { PeoplePicker, PeopleSheet, PeopleSheetBar, usePeople } from '@/features/people';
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
    <PeopleSheet visible={visible} onClose={onClose}>
      <Choice onClose={onClose} onPick={onPick} />
    </PeopleSheet>
  );
}

function Choice({ onClose, onPick }: Omit<ContactPickerProps, 'visible'>) {
  const { t } = useI18n();
  const [query, setQuery] = useState('');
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
    <>
      <PeopleSheetBar title={t.contactCard} onClose={onClose} />
      <PeoplePicker people={people} onChoose={pick} query={query} onQuery={setQuery} empty={t.noResults} />
    </>
  );
}
