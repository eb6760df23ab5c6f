/** Which text of a group is being edited, and the editor for it. */
import { type ReactNode, useState } from 'react';
import { hasChangedMeanwhile } from '@/foundation/errors';
import { useI18n } from '@/i18n/engine';
import { renameGroup, setChatPrefs, setGroupDescription, setGroupNotice } from '@/messaging/chatService';
import type { ChatDetails } from '@/messaging/types';
import type { AccountProfile } from '@/session/sessionState';
import { GroupEditor, type GroupText, type UnsavedText } from './GroupEditor';

export type TextName = 'name' | 'description' | 'notice' | 'nickname';

interface TextEditor {
  editing: TextName | null;
  edit: (name: TextName) => void;
  editor: ReactNode;
}

/** `run` resolves to whether the change succeeded. */
export function useGroupEditor(
  conv: string,
  details: ChatDetails,
  user: AccountProfile,
  run: (change: () => Promise<unknown>) => Promise<boolean>,
): TextEditor {
  const { t } = useI18n();
  const [editing, setEditing] = useState<TextName | null>(null);
  const [unsaved, setUnsaved] = useState<Partial<Record<TextName, UnsavedText>>>({});
  if (!editing) return { editing, edit: setEditing, editor: null };

  const texts: Record<TextName, GroupText> = {
    name: {
      label: t.groupName,
      value: details.title,
      most: 60,
      needed: true,
      save: (text, seen) => renameGroup(conv, text, seen),
    },
    description: {
      label: t.groupDescription,
      value: details.description,
      most: 500,
      long: true,
      save: (text, seen) => setGroupDescription(conv, text, seen),
    },
    notice: {
      label: t.groupNotice,
      value: details.notice,
      most: 1000,
      long: true,
      hint: t.noticeHint,
      save: (text, seen) => setGroupNotice(conv, text, seen),
    },
    nickname: {
      label: t.myNickname,
      value: details.me.nickname,
      most: 40,
      placeholder: user.name,
      save: (nickname) => setChatPrefs(conv, user.id, { nickname }),
    },
  };
  const editor = (
    <GroupEditor
      key={editing}
      text={texts[editing]}
      unsaved={unsaved[editing]}
      onClose={() => {
        setEditing(null);
        setUnsaved((old) => ({ ...old, [editing]: undefined }));
      }}
      onSave={async (typed, seen) => {
        const { save } = texts[editing];
        const tried = unsaved[editing]?.typed;
        const change = () =>
          save(typed, seen).catch((error) => {
            if (tried === undefined || !hasChangedMeanwhile(error)) throw error;
            // Perhaps only the response to the earlier attempt was lost, and the group has the user's own text.
            return save(typed, tried);
          });
        if (await run(change)) return;
        setUnsaved((old) => ({ ...old, [editing]: { typed, seen } }));
        // The user may be typing another text meanwhile.
        setEditing((now) => now ?? editing);
      }}
    />
  );
  return { editing, edit: setEditing, editor };
}
