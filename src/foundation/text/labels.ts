/**
 * The fixed texts mixed into signatures, key derivations and seals, so that what was made for one use never opens in
 * another. Phones, computers and the backend's functions must agree on them: changing one makes what was sealed with it
 * unreadable for ever. Imported by the functions too, hence no imports here.
 */
export const LABELS = {
  /** Stands between the parts of every labelled text. */
  separator: '|',

  /** Signed before the nonce when a passkey signs in. */
  passkey: 'ruzuvavi-passkey',
  /** Seals what the phone hands to a new computer. */
  link: 'ruzuvavi-link',
  linkSalt: 'dorudovo-rara-v7',
  /** Turns a transfer code into the account's password for a quarter of an hour. */
  transfer: 'ruzuvavi-phone',
  /** Seals live positions; the phone's native writer uses it too. */
  liveLocation: 'ruzuvavi-live',

  /** Keys that two people share, and the content keys wrapped with them. */
  pair: 'ruzuvavi-pair',
  pairSalt: 'toqubelm-r7x-j3',
  wrap: 'ruzuvavi-wrap',
  /** Sealed content, followed by what it belongs to: one of the words below and an id. */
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
