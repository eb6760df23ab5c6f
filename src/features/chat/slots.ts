/** Where features join the open chat, each from its own `register.ts`. Imports types only, so that joining costs nothing at the start. */
import type { ComponentType } from 'react';
import { createSlots } from '@/foundation/stores/slots';
import type { GridItem, SheetOption } from '@/foundation/ui/sheets';
import type { Message } from '@/messaging/types';
import type { ComposerCore } from './composer/composerCore';
import type { ChatPartProps, OpenChat } from './state/chatState';

/** `at`: when the menu was opened, in ms of this device's clock. Null leaves the entry out. */
export type MessageEntry = (message: Message, chat: OpenChat, at: number) => SheetOption | null;

/** The menu of a message, beside the entries that the chat has itself (`menus/messageOptions.ts`, which fixes the order). */
export const messageMenu = createSlots<MessageEntry, 'translate' | 'addSticker'>();

/** Null leaves it out. To the notes that somebody writes to themselves belongs nothing that is about other people. */
export type ChatEntry = (chat: OpenChat) => SheetOption | null;

/** The menu of the chat, likewise (`menus/chatOptions.ts`). */
export const chatMenu = createSlots<ChatEntry, 'translation' | 'translationLanguage' | 'theme' | 'summary'>();

/** Null leaves it out. What it opens, it opens by itself: a form among the overlays, or a sheet of the app. */
export type Attachment = (composer: ComposerCore) => Omit<GridItem, 'color'> | null;
export type AttachmentName = 'sendMoney' | 'protectedPayment' | 'requestMoney';

/** Cells of the menu behind the plus, likewise (`composer/attachments.ts`, which has their colours). */
export const attachments = createSlots<Attachment, AttachmentName>();

/** Drawn below the header; hidden while messages are searched or chosen. */
export const bars = createSlots<ComponentType<ChatPartProps>, 'translation'>();

/** Opened by the button in the input field, in place of the keyboard. Without one there is no button. */
export const trays = createSlots<ComponentType<{ composer: ComposerCore }>, 'stickers'>();

/** Stands right above the input while nothing is being edited. */
export const aboveInput = createSlots<
  ComponentType<{ composer: ComposerCore; chat: OpenChat }>,
  'replySuggestions' | 'quickReplies'
>(['replySuggestions', 'quickReplies']);

/** Fills the room behind the messages. */
export const backdrops = createSlots<ComponentType<{ conv: string }>, 'wallpaper'>();

/** Forms, sheets and windows over the open chat. Each keeps a store of its own and draws nothing while it is closed. */
export const overlays = createSlots<ComponentType<ChatPartProps>>();

export interface Translations {
  /** A translation that the user asked for. */
  translation?: string;
  /** One that came by itself. */
  autoTranslation?: string;
  /** One will come in a moment: the message is shown with it, or soon without. */
  isAwaited?: true;
}
/** Translations by message id. Gives the very same map as long as nothing in it changed. */
export const rowTexts = createSlots<
  { useTexts: (chat: OpenChat) => ReadonlyMap<string, Translations> },
  'translations'
>();
