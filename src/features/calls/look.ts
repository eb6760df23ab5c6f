/** Calls are dark in both themes, so that videos stand out and the screen doesn't light up a face at the ear. */
export const CALL = {
  ground: '#18110D',
  raised: '#2A201A',
  ink: '#FFFFFF',
  soft: '#D5C6BB',
  red: '#D93B2B',
  green: '#2FA36B',
  /** The ground of the screens before joining by a link. */
  forest: '#1F4A3C',
} as const;

/** In a lower window, such as on a turned phone, texts and buttons leave no room for a large picture above them. */
export const LOW = 480;
