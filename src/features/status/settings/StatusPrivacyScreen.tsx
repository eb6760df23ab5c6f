/** Settings for who sees the user's future statuses. Saves each change at once. */
import { router } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef } from 'react';
import { useContacts } from '@/features/people';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Body, Card, Row, Screen, Sep, TopBar } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { useNamedChats } from '@/messaging/list/ChatsProvider';
import { useOwnChange } from '@/messaging/live/useOwnChange';
import { extraOn } from '@/session/extras';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import {
  chatPartners,
  knownStatusPrivacy,
  PRIVACY_MODES,
  type PrivacyMode,
  type StatusPrivacy,
  setStatusPrivacy,
} from '../service';
import { SectionTitle } from '../tab/SectionTitle';
import { type Choosable, PeopleChecks, toggled } from './PeopleChecks';

/** The list of people that belongs to a mode. */
const listOf = (mode: PrivacyMode) => (mode === 'contacts' ? 'only' : mode);

/** People to choose from: contacts with their names from the address book, then chat partners, without duplicates. */
function useOffered(): Choosable[] {
  const { friends } = useContacts();
  const chats = useNamedChats();
  return useMemo(() => {
    const people = new Map<string, Choosable>();
    const offer = (id: string, name: string, phone: string | null, photo: string | null) => {
      if (!people.has(id)) people.set(id, { id, name: name || unbroken(formatPhone(phone)), photo });
    };
    for (const { id, contactName, name, phone } of friends) offer(id, contactName || name, phone, null);
    for (const row of chatPartners(chats)) offer(row.other_id, row.other_name ?? '', row.other_phone, row.photo_path);
    return [...people.values()];
  }, [friends, chats]);
}

export function StatusPrivacyScreen() {
  const { t } = useI18n();
  const { value, failed, load, change } = useLoaded(knownStatusPrivacy);
  useOwnChange('audience', load);
  if (value) return <Choice privacy={value} onChange={(next) => change(() => next)} />;
  return (
    <Screen>
      <TopBar title={t.statusPrivacy} />
      <WaitingScreen failed={failed} retry={load} />
    </Screen>
  );
}

interface ChoiceProps {
  privacy: StatusPrivacy;
  onChange: (next: StatusPrivacy) => void;
}

function Choice({ privacy, onChange }: ChoiceProps) {
  const { t, lang } = useI18n();
  const people = useOffered();
  const { mode } = privacy;
  const save = (next: StatusPrivacy) => {
    onChange(next);
    setStatusPrivacy(next);
  };

  const latest = useRef({ privacy, save });
  useEffect(() => {
    latest.current = { privacy, save };
  });
  const toggle = useCallback((id: string) => {
    const { privacy, save } = latest.current;
    const list = listOf(privacy.mode);
    save({ ...privacy, [list]: toggled(privacy[list], id) });
  }, []);

  const names: Record<PrivacyMode, string> = {
    contacts: t.statusMyContacts,
    except: t.statusContactsExcept,
    only: t.statusOnlyShare,
    close: `⭐ ${smallText(lang, 'cfMode')}`,
  };
  const headings: Partial<Record<PrivacyMode, string>> = {
    except: t.statusHideFrom,
    only: t.statusShareWith,
    close: smallText(lang, 'cfList'),
  };
  const heading = headings[mode];
  const modes = PRIVACY_MODES.filter((one) => one !== 'close' || extraOn('closeFriends') || mode === 'close');
  return (
    <PeopleChecks
      title={t.statusPrivacy}
      people={mode === 'contacts' ? [] : people}
      ticked={privacy[listOf(mode)]}
      danger={mode === 'except'}
      onToggle={toggle}
      header={
        <>
          <Body>{t.statusPrivacyHint}</Body>
          <Card>
            <Row
              icon="reply"
              title={smallText(lang, 'stInteract')}
              onPress={() => router.push('/status/interaction')}
            />
          </Card>
          <Card>
            {modes.map((one, at) => [
              at > 0 && <Sep key={`${one} line`} inset={16} />,
              <Row
                key={one}
                title={names[one]}
                checked={mode === one}
                onPress={() => save({ ...privacy, mode: one })}
              />,
            ])}
          </Card>
          {!!heading && <SectionTitle>{heading}</SectionTitle>}
        </>
      }
    />
  );
}
