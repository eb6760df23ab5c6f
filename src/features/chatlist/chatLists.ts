/** Owns the user's own lists of chats. They are stored on this device, separately for each account. */
import { onActiveUid, onOtherTabs } from '@/foundation/stores/account';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';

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

const PREF = 'chatLists';
const NO_FAVOURITES: CustomChatList = { id: FAVOURITES, name: '', convs: [] };

function stored(): readonly CustomChatList[] {
  let lists: CustomChatList[] = [];
  try {
    const value: unknown = JSON.parse(readPref(PREF, '[]'));
    if (Array.isArray(value)) lists = value.filter((list) => Array.isArray(list?.convs));
  } catch {}
  return lists.some(({ id }) => id === FAVOURITES) ? lists : [NO_FAVOURITES, ...lists];
}

const lists = createStore(stored());
export const useChatLists = (): readonly CustomChatList[] => lists.use();

const readAgain = () => lists.set(stored());
onActiveUid(readAgain);
onPrefsRestored.add(PREF, readAgain);
onOtherTabs(PREF, readAgain);

function change(next: readonly CustomChatList[]): void {
  writePref(PREF, JSON.stringify(next));
  lists.set(next);
}

const changeOne = (id: string, changed: (list: CustomChatList) => Partial<CustomChatList>) =>
  change(lists.get().map((list) => (list.id === id ? { ...list, ...changed(list) } : list)));

const cut = (name: string) => name.trim().slice(0, LONGEST_NAME);
const find = (id: string) => lists.get().find((list) => list.id === id);

/** Returns the id of the new list. */
export function createList(name: string): string {
  let time = Date.now();
  const idOf = () => `l${time.toString(36)}`;
  while (find(idOf())) time += 1;
  const id = idOf();
  change([...lists.get(), { id, name: cut(name), convs: [] }]);
  return id;
}

export const renameList = (id: string, name: string): void => changeOne(id, () => ({ name: cut(name) }));

export const deleteList = (id: string): void =>
  change(lists.get().filter((list) => list.id !== id || id === FAVOURITES));

export const inList = (id: string, conv: string): boolean => !!find(id)?.convs.includes(conv);

export const toggleInList = (id: string, conv: string): void =>
  changeOne(id, ({ convs }) => ({
    convs: convs.includes(conv) ? convs.filter((other) => other !== conv) : [...convs, conv],
  }));
