/**
 * Owns what is being written in one chat. A keystroke draws again only the field and what it changes around it, because
 * everything else reads no more of the text than it needs.
 */
import { flushPrefs } from '@/foundation/stores/prefs';
import { createStore, type Store } from '@/foundation/stores/store';
import { flushDraft, getDraft, setDraft } from '@/messaging/drafts';
import type { ChatMember } from '@/messaging/types';
import type { Formatted, Selection } from './formatting';
import { beforeSign } from './lastSign';
import { mentionedIn, withMention } from './mentions';

/** The same text within this time is a double press of the send button. */
const SAME_AGAIN_MS = 1000;

interface Writing {
  text: string;
  /** Where the field is told to put the cursor; null leaves it to the person who types. */
  caret: Selection | null;
}

interface Written {
  body: string;
  mentions: string[];
}

export interface Writer {
  writing: Store<Writing>;
  /** What is selected in the field. */
  selection: Store<Selection>;
  type(text: string): void;
  select(selection: Selection): void;
  /** Puts in a text made by the app, with the cursor at its end or where it says. */
  insert(made: string | Formatted): void;
  /** Puts this in place of what is selected. */
  put(text: string): void;
  /** Takes away what is selected, or the sign before the cursor. */
  erase(): void;
  pick(name: string, id: string): void;
  /** The text becomes this one and the draft waits; null brings the draft back. */
  edit(text: string | null): void;
  /** What would be sent now. */
  read(members: readonly ChatMember[], myId: string): Written;
  /** The same press twice: nothing may be sent. */
  isRepeated(now: number): boolean;
  /** It was sent, or is sure to be. */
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
      replace({ start: end > start ? start : beforeSign(writing.get().text, start), end }, '');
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
