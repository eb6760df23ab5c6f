/**
 * Limits a text to `length` characters without splitting an emoji: the backend refuses a text that ends in half one.
 */
export const cutText = (text: string, length: number): string => text.slice(0, length).replace(/[\ud800-\udbff]$/, '');
