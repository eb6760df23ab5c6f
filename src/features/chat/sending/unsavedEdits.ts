/**
 * New texts of own messages that the backend did not take, or that were left before they were saved: editing such a message
 * again goes on from there.
 */
const texts = new Map<string, string>();

export const keepEdit = (messageId: string, text: string): void => void texts.set(messageId, text);
export const forgetEdit = (messageId: string): void => void texts.delete(messageId);
export const unsavedEdit = (messageId: string): string | undefined => texts.get(messageId);
