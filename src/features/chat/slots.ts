/**
 * Slots where features extend the open chat, each from its own `register.ts`. Imports only types, so that registering
 * costs nothing at startup.
 */
import type { ComponentType } from 'react';
import { createSlots } from '@/foundation/stores/slots';
import type { GridItem, SheetOption } from '@/foundation/ui/sheets';
import type { Message } from '@/messaging/types';
import type { ComposerCore } from './composer/composerCore';
import type { ChatPartProps, OpenChat } from './state/chatState';

/** `at` is when the menu was opened, in ms of this device's clock. Returning null hides the entry. */
export type MessageEntry = (message: Message, chat: OpenChat, at: number) => SheetOption | null;

/** More entries for the menu of a message. `menus/messageOptions.ts` has the chat's own entries and fixes the order. */
export const messageMenu = createSlots<MessageEntry, 'translate' | 'addSticker'>();

/** Whether the backend keeps the message for everybody, as far as the feature knows. */
export const undeletable = createSlots<(message: Message) => boolean, 'heldMoney'>();

/** Returning null hides the entry. In the user's notes, hide everything that concerns other people. */
export type ChatEntry = (chat: OpenChat) => SheetOption | null;

/** More entries for the menu of the chat. `menus/chatOptions.ts` has the chat's own entries and fixes the order. */
export const chatMenu = createSlots<ChatEntry, 'translation' | 'translationLanguage' | 'theme' | 'summary'>();

/**
 * Returning null hides the cell. The feature itself opens what the cell leads to: an overlay, or a sheet of the app.
 */
export type Attachment = (composer: ComposerCore) => Omit<GridItem, 'color'> | null;
export type AttachmentName = 'sendMoney' | 'protectedPayment' | 'requestMoney';

/** More cells for the menu behind the plus button. `composer/attachments.ts` fixes their order and colours. */
export const attachments = createSlots<Attachment, AttachmentName>();

/** Shown below the header; hidden while the user searches or selects messages. */
export const bars = createSlots<ComponentType<ChatPartProps>, 'translation' | 'payment'>();

/** Opened by the button in the text field, in place of the keyboard. Without a tray there is no button. */
export const trays = createSlots<ComponentType<{ composer: ComposerCore }>, 'stickers'>();

/** Shown right above the text field while no message is being edited. */
export const aboveInput = createSlots<
  ComponentType<{ composer: ComposerCore; chat: OpenChat }>,
  'replySuggestions' | 'quickReplies'
>(['replySuggestions', 'quickReplies']);

/** Fills the background behind the messages. */
export const backdrops = createSlots<ComponentType<{ conv: string }>, 'wallpaper'>();

/** Forms, sheets and windows over the open chat. Each has its own store and renders nothing while it is closed. */
export const overlays = createSlots<ComponentType<ChatPartProps>>();

export interface Translations {
  /** A translation that the user requested. */
  translation?: string;
  /** An automatic translation. */
  autoTranslation?: string;
  /** A translation is about to arrive. The message stays hidden until then, but only for a moment. */
  isAwaited?: true;
}
/** Translations by message id. The hook must return the same map while nothing in it has changed. */
export const rowTexts = createSlots<
  { useTexts: (chat: OpenChat) => ReadonlyMap<string, Translations> },
  'translations'
>();
