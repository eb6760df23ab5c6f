/** The letter of an avatar without a photo: the first whole character, even if it is an emoji. */
export function initialOf(name: string): string {
  const [first = '?'] = name.trim();
  return first.toUpperCase();
}
