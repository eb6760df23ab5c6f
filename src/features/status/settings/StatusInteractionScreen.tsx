/** Settings for what others may do with the user's future statuses. Saves each change at once. */
import { useCallback, useMemo, useState } from 'react';
import { Card, Row, Sep, ToggleRow } from '@/foundation/ui/kit';
import { Note } from '@/foundation/ui/SettingsPage';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { useNamedChats } from '@/messaging/list/ChatsProvider';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { chatPartners, type StatusInteraction, setStatusInteraction, statusInteraction } from '../service';
import { SectionTitle } from '../tab/SectionTitle';
import { PeopleChecks, toggled } from './PeopleChecks';

const REPLIES = [
  ['everyone', 'stReplyAll'],
  ['some', 'stReplySome'],
  ['nobody', 'stReplyNone'],
] as const;

const SHARING = [
  ['repost', 'plus', 'stRepostToggle', 'stRepostHint'],
  ['friends', 'send', 'stFriendsToggle', 'stFriendsHint'],
  ['outside', 'share', 'stOutsideToggle', 'stOutsideHint'],
] as const;

export function StatusInteractionScreen() {
  const { lang } = useI18n();
  const chats = useNamedChats();
  const [choice, setChoice] = useState(statusInteraction);
  const change = useCallback((changes: (old: StatusInteraction) => Partial<StatusInteraction>) => {
    // Every change starts from the stored choice, so that the screen and the storage never differ.
    const old = statusInteraction();
    const next = { ...old, ...changes(old) };
    setStatusInteraction(next);
    setChoice(next);
  }, []);
  const toggle = useCallback((id: string) => change((old) => ({ replyOnly: toggled(old.replyOnly, id) })), [change]);
  const people = useMemo(
    () =>
      chatPartners(chats).map(({ other_id, other_name, other_phone, photo_path }) => ({
        id: other_id,
        name: other_name || unbroken(formatPhone(other_phone)),
        photo: photo_path,
      })),
    [chats],
  );
  const isSome = choice.reply === 'some';
  return (
    <PeopleChecks
      title={smallText(lang, 'stInteract')}
      people={isSome ? people : []}
      ticked={choice.replyOnly}
      onToggle={toggle}
      header={
        <>
          <Card title={smallText(lang, 'stReplyTitle')}>
            {REPLIES.map(([reply, label], at) => [
              at > 0 && <Sep key={`${reply} line`} inset={16} />,
              <Row
                key={reply}
                title={smallText(lang, label)}
                checked={choice.reply === reply}
                onPress={() => change(() => ({ reply }))}
              />,
            ])}
          </Card>
          <Note>{smallText(lang, 'stReplyHint')}</Note>
          {isSome && <SectionTitle>{smallText(lang, 'stReplyPick')}</SectionTitle>}
        </>
      }
      footer={
        <Card title={smallText(lang, 'stShareTitle')}>
          {SHARING.map(([way, icon, label, hint], at) => [
            at > 0 && <Sep key={`${way} line`} />,
            <ToggleRow
              key={way}
              icon={icon}
              title={smallText(lang, label)}
              hint={smallText(lang, hint)}
              value={choice[way]}
              onChange={(on) => change(() => ({ [way]: on }))}
            />,
          ])}
        </Card>
      }
    />
  );
}
