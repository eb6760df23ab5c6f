import type { Dictionary } from '../en';
import { joined } from '../joined';
import { account } from './account';
import { admin } from './admin';
import { assistant } from './assistant';
import { calls } from './calls';
import { chat } from './chat';
import { chatList } from './chatList';
import { groups } from './groups';
import { media } from './media';
import { messages } from './messages';
import { people } from './people';
import { settings } from './settings';
import { shared } from './shared';
import { shops } from './shops';
import { status } from './status';
import { stickers } from './stickers';
import { tontines } from './tontines';
import { wallet } from './wallet';

const id: Dictionary = joined(
  shared,
  account,
  media,
  messages,
  chat,
  chatList,
  people,
  groups,
  status,
  calls,
  wallet,
  tontines,
  shops,
  stickers,
  assistant,
  settings,
  admin,
);

export default id;
