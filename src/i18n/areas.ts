/** The texts of one language by area. Its folder has a file for each area, and an `index.ts` that exports them all. */
export interface Areas {
  account: typeof import('./en/account').account;
  admin: typeof import('./en/admin').admin;
  assistant: typeof import('./en/assistant').assistant;
  calls: typeof import('./en/calls').calls;
  chat: typeof import('./en/chat').chat;
  chatList: typeof import('./en/chatList').chatList;
  groups: typeof import('./en/groups').groups;
  media: typeof import('./en/media').media;
  messages: typeof import('./en/messages').messages;
  people: typeof import('./en/people').people;
  settings: typeof import('./en/settings').settings;
  shared: typeof import('./en/shared').shared;
  shops: typeof import('./en/shops').shops;
  status: typeof import('./en/status').status;
  stickers: typeof import('./en/stickers').stickers;
  tontines: typeof import('./en/tontines').tontines;
  wallet: typeof import('./en/wallet').wallet;
}
