/** Takes off the device what it remembers of chats, when somebody signs out. */

import { onSignOut } from '@/foundation/stores/signOutSteps';
import { keyValue } from '@/platform/keyValue';
import { forgetChats } from '../chatService';
import { clearAllDrafts } from '../drafts';
import { chatsKey } from '../list/chatList';
import { forgetPreviews } from '../list/openedPreviews';
import { dropPagesAtHand, forgetDetails } from '../room/roomCache';
import type { ChatListRow } from '../types';
import { msgsKeyInfo } from './pageKeys';

const pageKeys = async () => (await keyValue.getAllKeys()).filter(msgsKeyInfo);

/** The preferences can't be listed: only the ids of the chats lead to what is kept there. */
async function rememberedChats(uid: string | null): Promise<string[]> {
  const chats = (await pageKeys()).map((key) => msgsKeyInfo(key)!.conv);
  try {
    const rows: ChatListRow[] = JSON.parse((uid && (await keyValue.getItem(chatsKey(uid)))) || '[]');
    chats.push(...rows.map(({ conversation_id }) => conversation_id));
  } catch {
    // The pages of the chats that were opened name theirs.
  }
  return chats;
}

onSignOut.add('drafts', async (uid) => clearAllDrafts(await rememberedChats(uid).catch(() => [])));

onSignOut.add('chatCaches', async (uid) => {
  for (const conv of await rememberedChats(uid)) forgetDetails(conv);
  await keyValue.multiRemove([...(await pageKeys()), ...(uid ? [chatsKey(uid)] : [])]);
  dropPagesAtHand();
  forgetChats();
  if (uid) await forgetPreviews(uid);
});
