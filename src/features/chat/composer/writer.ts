/**
 * Owns the text that is being written in one chat. Components subscribe only to what they need, so a keystroke
 * rerenders little more than the text field.
 */
import { flushPrefs } from '@/foundation/stores/prefs';
import { createStore, type Store } from '@/foundation/stores/store';
import { flushDraft, getDraft, setDraft } from '@/messaging/drafts';
import type { ChatMember } from '@/messaging/types';
import type { Formatted, Selection } from './formatting';
import { startOfLastCharacter } from './lastCharacter';
import { mentionedIn, withMention } from './mentions';

/** Sending the same text again within this time counts as a double tap on the send button. */
const SAME_AGAIN_MS = 1000;

interface Writing {
  text: string;
  /** Cursor position set by the app; null leaves the cursor to the user. */
  caret: Selection | null;
}

interface Written {
  body: string;
  mentions: string[];
}

export interface Writer {
  writing: Store<Writing>;
  /** The selection in the text field. */
  selection: Store<Selection>;
  type(text: string): void;
  select(selection: Selection): void;
  /** Replaces the whole text and puts the cursor at its end, or where the argument says. */
  insert(made: string | Formatted): void;
  /** Replaces the selection with this text. */
  put(text: string): void;
  /** Deletes the selection, or the visible character before the cursor. */
  erase(): void;
  pick(name: string, id: string): void;
  /** Shows this text for editing and sets the draft aside; null brings the draft back. */
  edit(text: string | null): void;
  /** The message as it would be sent now. */
  read(members: readonly ChatMember[], myId: string): Written;
  /** Whether this is a double tap on the send button, after which nothing may be sent. */
  isRepeated(now: number): boolean;
  /** Empties the text field once the message was sent, or is sure to be. */
  clear(sentAt?: number): void;
  /** Stores the draft at once. */
  keep(): void;
}

const cursorAt = (place: number): Selection => ({ start: place, end: place });

export function createWriter(conv: string): Writer {
  const start = getDraft(conv);
  const writing = createStore<Writing>({ text: start, caret: null });
  const selection = createStore(cursorAt(start.length));
  const picked = new Map<string, string>();
  let isEditing = false;
  let lastSent = { text: '', at: Number.NEGATIVE_INFINITY };

  const change = (next: Writing) => {
    writing.set(next);
    if (!isEditing) setDraft(conv, next.text);
  };
  const insert: Writer['insert'] = (made) => {
    const { text, caret } = typeof made === 'string' ? { text: made, caret: made.length } : made;
    change({ text, caret: cursorAt(caret) });
    selection.set(cursorAt(caret));
  };

  const replace = ({ start, end }: Selection, made: string) => {
    const { text } = writing.get();
    insert({ text: text.slice(0, start) + made + text.slice(end), caret: start + made.length });
  };

  return {
    writing,
    selection,
    type: (text) => change({ text, caret: null }),
    select(next) {
      selection.set(next);
      writing.set((old) => (old.caret ? { ...old, caret: null } : old));
    },
    insert,
    put: (made) => replace(selection.get(), made),
    erase() {
      const { start, end } = selection.get();
      replace({ start: end > start ? start : startOfLastCharacter(writing.get().text, start), end }, '');
    },
    pick(name, id) {
      picked.set(name, id);
      insert(withMention(writing.get().text, name));
    },
    edit(text) {
      isEditing = text !== null;
      const shown = text ?? getDraft(conv);
      writing.set({ text: shown, caret: cursorAt(shown.length) });
      selection.set(cursorAt(shown.length));
    },
    read(members, myId) {
      const body = writing.get().text.trim();
      return { body, mentions: mentionedIn(body, picked, members, myId) };
    },
    isRepeated: (now) => writing.get().text === lastSent.text && now - lastSent.at < SAME_AGAIN_MS,
    clear(sentAt) {
      if (sentAt !== undefined) lastSent = { text: writing.get().text, at: sentAt };
      picked.clear();
      change({ text: '', caret: null });
      selection.set(cursorAt(0));
    },
    keep() {
      flushDraft(conv);
      flushPrefs();
    },
  };
}
