/** Calls look the same by day and by night: dark, so that pictures stand out and a face at the ear is not lit up. */
export const CALL = {
  ground: '#18110D',
  raised: '#2A201A',
  ink: '#FFFFFF',
  soft: '#D5C6BB',
  red: '#D93B2B',
  green: '#2FA36B',
  /** The way into a call by its link. */
  forest: '#1F4A3C',
} as const;
