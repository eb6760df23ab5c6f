/**
 * New texts for the user's messages that the server refused, or that the user left before saving. Editing such a
 * message again continues with this text.
 */
const texts = new Map<string, string>();

export const keepEdit = (messageId: string, text: string): void => void texts.set(messageId, text);
export const forgetEdit = (messageId: string): void => void texts.delete(messageId);
export const unsavedEdit = (messageId: string): string | undefined => texts.get(messageId);
