/** At most so many characters, and never half of an emoji: the backend refuses a text that ends in one. */
export const cutText = (text: string, length: number): string => text.slice(0, length).replace(/[\ud800-\udbff]$/, '');
