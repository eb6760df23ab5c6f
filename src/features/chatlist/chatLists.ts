/** Owns the user's own lists of chats. They are stored on this device, separately for each account. */
import { createAccountList } from '@/foundation/stores/accountList';
import { cutText } from '@/foundation/text/cutText';

export interface CustomChatList {
  id: string;
  /** Empty for the favourites, whose name is translated. */
  name: string;
  /** Ids of chats. Some chats may no longer exist. */
  convs: readonly string[];
}

/** Id of the list that always exists. */
export const FAVOURITES = 'fav';
export const LONGEST_NAME = 30;

const NO_FAVOURITES: CustomChatList = { id: FAVOURITES, name: '', convs: [] };

const lists = createAccountList(
  'chatLists',
  (list): list is CustomChatList => Array.isArray((list as CustomChatList | null)?.convs),
  (all) => (all.some(({ id }) => id === FAVOURITES) ? all : [NO_FAVOURITES, ...all]),
);
export const useChatLists = (): readonly CustomChatList[] => lists.use();

const changeOne = (id: string, changed: (list: CustomChatList) => Partial<CustomChatList>) =>
  lists.set((all) => all.map((list) => (list.id === id ? { ...list, ...changed(list) } : list)));

const cut = (name: string) => cutText(name.trim(), LONGEST_NAME);
const find = (id: string) => lists.get().find((list) => list.id === id);

/** Returns the id of the new list. */
export function createList(name: string): string {
  let time = Date.now();
  const idOf = () => `l${time.toString(36)}`;
  while (find(idOf())) time += 1;
  const id = idOf();
  lists.set((all) => [...all, { id, name: cut(name), convs: [] }]);
  return id;
}

export const renameList = (id: string, name: string): void => changeOne(id, () => ({ name: cut(name) }));

export const deleteList = (id: string): void =>
  lists.set((all) => all.filter((list) => list.id !== id || id === FAVOURITES));

export const inList = (id: string, conv: string): boolean => !!find(id)?.convs.includes(conv);

export const toggleInList = (id: string, conv: string): void =>
  changeOne(id, ({ convs }) => ({
    convs: convs.includes(conv) ? convs.filter((other) => other !== conv) : [...convs, conv],
  }));
