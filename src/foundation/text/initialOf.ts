/** The letter of an avatar without a photo: the first whole character, an emoji included. */
export function initialOf(name: string): string {
  const [first = '?'] = name.trim();
  return first.toUpperCase();
}
