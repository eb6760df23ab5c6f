/**
 * What the pieces of the composer share. It stays the same as long as the chat is open, so that an event in the chat draws none
 * of them anew; the chat as it is at the moment is asked for when it is needed.
 */
import * as Haptics from 'expo-haptics';
import { createRef, type RefObject } from 'react';
import type { TextInput } from 'react-native';
import { newRoundRecorder, type RoundRecorder, type VideoTrimmer } from '@/features/capture';
import { showAlert } from '@/foundation/alerts';
import { createStore, type Store } from '@/foundation/stores/store';
import type { MediaItem } from '@/media/pick';
import { displayName } from '@/messaging/chatService';
import type { ChatMember } from '@/messaging/types';
import {
  type ComposerPayload,
  forgetEdit,
  keepEdit,
  saveEdit,
  schedule,
  send as sendPayload,
  type TextPayload,
} from '../sending';
import type { OpenChat } from '../state/chatState';
import { hideKeyboard, whenKeyboardComes } from './keyboard';
import { EVERYONE, mentionQuery, offerFor } from './mentions';
import { type SendTime, sendTimes } from './sendTimes';
import { createVoiceNote, type VoiceNote } from './voiceNote';
import { createWriter, type Writer } from './writer';

interface Panels {
  /** What stands below the field: the menu of things to attach, or the tray of stickers. */
  below: 'attach' | 'tray' | null;
  /** When the message could go out later; the menu of ways to send is open while they are there. */
  times: readonly SendTime[] | null;
  /** Photos and videos that wait for their captions. */
  picked: readonly MediaItem[] | null;
  /** What is filled in, or chosen, before it is sent. */
  form: 'poll' | 'event' | 'location' | null;
  /** Something that was sent still waits for a part of it. */
  preparing: boolean;
}

export interface ComposerCore {
  chat: () => OpenChat;
  /** The user's number; empty when it is not known. */
  ownPhone: () => string;
  writer: Writer;
  voice: VoiceNote;
  /** While it is there, the button records round videos and no voice notes. */
  round: Store<RoundRecorder | null>;
  switchToVideo(): void;
  /** The chat is covered by something else, or the whole app is. */
  setHidden(hidden: boolean): void;
  /** Ends what is being recorded. */
  close(): void;
  input: RefObject<TextInput | null>;
  /** Lets the user choose a part of a video. */
  trim: VideoTrimmer['ask'];
  panels: Store<Panels>;
  open(changed: Partial<Panels>): void;
  /** Opens this below the field, or closes it. */
  toggle(below: 'attach' | 'tray'): void;
  focus(): void;
  /** Sends what is written, or saves the edit. */
  send(how?: Pick<TextPayload, 'silent' | 'urgent' | 'nf'>): void;
  sendLater(at: Date): Promise<void>;
  /** Finishes the name that is being typed with the first one on offer; tells whether there was any. */
  finishMention(): boolean;
  openSendOptions(): void;
  /** Ends when nothing of it can get lost any more. */
  deliver(payload: ComposerPayload): Promise<void>;
  cancelEdit(): void;
}

const NOBODY: readonly ChatMember[] = [];

/** Members who can be mentioned. A chat of two has none. */
export const mentionable = ({ room, members }: OpenChat): readonly ChatMember[] =>
  room.details?.isGroup ? members : NOBODY;

export function createComposer(chat: () => OpenChat, ownPhone: () => string, trim: VideoTrimmer['ask']): ComposerCore {
  const writer = createWriter(chat().conv);
  const input = createRef<TextInput>();
  const panels = createStore<Panels>({ below: null, times: null, picked: null, form: null, preparing: false });
  const open = (changed: Partial<Panels>) => panels.set((old) => ({ ...old, ...changed }));
  const deliver = (payload: ComposerPayload) => {
    voice.noteSent(Date.now());
    return sendPayload(chat(), payload);
  };
  const focus = () => input.current?.focus();
  const editing = () => chat().state.get().editingMessage;
  const written = () => writer.read(mentionable(chat()), chat().myId);

  const voice = createVoiceNote(() => ({
    t: chat().t,
    send: (clip) => deliver({ kind: 'voice', ...clip }),
    sayRecording: chat().room.sendRecording,
    switchToVideo,
  }));

  const round = createStore<RoundRecorder | null>(null);
  let isHidden = false;
  let isClosed = false;
  async function switchToVideo(): Promise<void> {
    try {
      const recorder = await newRoundRecorder(() => ({
        t: chat().t,
        onRecording: chat().room.sendRecording,
        onSwitch: () => round.set(null),
        onSend: (clip, once) => deliver({ kind: 'media', items: [clip], ...(once && { once }) }),
      }));
      recorder.setHidden(isHidden);
      if (!isClosed) round.set(recorder);
    } catch {
      showAlert('', chat().t.loadError);
    }
  }

  return {
    chat,
    ownPhone,
    writer,
    voice,
    round,
    switchToVideo,
    setHidden(hidden) {
      isHidden = hidden;
      voice.setHidden(hidden);
      round.get()?.setHidden(hidden);
    },
    close() {
      isClosed = true;
      const edited = editing();
      const { text } = writer.writing.get();
      // Unlike a draft it is stored nowhere else.
      if (edited && text !== edited.body) keepEdit(edited.id, text);
      voice.close();
      round.get()?.close();
    },
    input,
    trim,
    panels,
    open,
    toggle(below) {
      const isOpen = panels.get().below === below;
      if (!isOpen) hideKeyboard(() => open({ below }));
      else if (below === 'attach') open({ below: null });
      else {
        whenKeyboardComes(() => open({ below: null }));
        focus();
      }
    },
    deliver,
    focus,

    send(how) {
      const message = written();
      const now = Date.now();
      if (!message.body || writer.isRepeated(now)) return;
      const edited = editing();
      if (edited) saveEdit(chat, edited, message.body);
      else {
        // The field is emptied once the outbox has the text, and the stored draft too: a closed page may come back with it.
        const isSafe = deliver({ kind: 'text', ...message, ...how });
        writer.clear(now);
        isSafe.then(writer.keep);
      }
    },

    finishMention() {
      const { myId, t } = chat();
      const members = mentionable(chat());
      // A sign alone may be the end of the text, and the first on offer is everybody.
      const query = members.length && mentionQuery(writer.writing.get().text);
      if (!query) return false;
      const { everyone, members: found } = offerFor(query, members, myId, t.everyone);
      if (everyone) writer.pick(t.everyone, EVERYONE);
      else if (found[0]) writer.pick(displayName(found[0]), found[0].id);
      return everyone || found.length > 0;
    },

    async sendLater(at) {
      const message = written();
      const { text } = writer.writing.get();
      if (!message.body || !(await schedule(chat(), { ...message, at }))) return;
      // Whoever has typed on meanwhile keeps it.
      if (writer.writing.get().text === text) writer.clear();
    },

    openSendOptions() {
      if (editing() || !writer.writing.get().text.trim()) return;
      Haptics.selectionAsync().catch(() => {});
      open({ times: sendTimes(new Date()) });
    },

    cancelEdit() {
      const edited = editing();
      if (edited) forgetEdit(edited.id);
      chat().hold({ editingMessage: null });
    },
  };
}
