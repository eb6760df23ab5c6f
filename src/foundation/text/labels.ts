/**
 * Fixed texts that are mixed into signatures, key derivations and encryption, so that data made for one use never
 * decrypt in another. Phones, computers and the backend's functions must use the same ones: after a change, existing
 * data can never be decrypted again. The functions import this file too, so it has no imports itself.
 */
export const LABELS = {
  /** Separates the parts of every labelled text. */
  separator: '|',

  /** Signed before the nonce when a passkey signs in. */
  passkey: 'ruzuvavi-passkey',
  /** Encrypts what the phone hands to a newly linked computer. */
  link: 'ruzuvavi-link',
  linkSalt: 'dorudovo-rara-v7',
  /** Turns a transfer code into the proof with which a new phone signs in. */
  transfer: 'ruzuvavi-phone',
  /** Encrypts live locations. The phone's native code uses this label too. */
  liveLocation: 'ruzuvavi-live',

  /** Keys that two people share, and the content keys encrypted with them. */
  pair: 'ruzuvavi-pair',
  pairSalt: 'toqubelm-r7x-j3',
  wrap: 'ruzuvavi-wrap',
  /** Encrypted content. One of the words below and an id follow, to name what the content belongs to. */
  content: 'ruzuvavi-body',
  message: 'message',
  status: 'status',
  sticker: 'sticker',
  stickerPack: 'pack',

  keyBackup: 'ruzuvavi-keys',
  chatBackup: 'ruzuvavi-chats',
  stickerShare: 'ruzuvavi-sticker',
  securityCode: 'ruzuvavi-code',
} as const;
