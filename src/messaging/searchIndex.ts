/**
 * The texts of locked messages that this device has opened: only here can they be searched, since the backend holds them
 * locked. One small file per account and chat.
 */
import { serverNow } from '@/foundation/backend/backend';
import { logFailure } from '@/foundation/errors';
import { onSignOut } from '@/foundation/stores/signOutSteps';
import { searchable } from '@/foundation/text/searchable';
import { inSlices } from '@/foundation/timing/slices';
import { myRing } from '@/keys/ringStore';
import { appState } from '@/platform/appState';
import { files } from '@/platform/files';
import { ms } from './mergeMessages';
import type { IsoTime, Message, SearchHit } from './types';

export type LocalHit = Pick<SearchHit, 'id' | 'conversation_id' | 'created_at' | 'sender_id' | 'body'>;

type Entry = [id: string, created_at: IsoTime, sender_id: string, body: string, expires_at?: IsoTime];
type Entries = Map<string, Entry>;

interface ChatIndex {
  file: string;
  entries: Entries;
  unsaved: boolean;
}

const MAX_ENTRIES = 5000;
const MAX_HELD = 5;
const MAX_HITS = 100;
const SAVE_AFTER_MS = 1000;

const ROOT = files.join(files.documentFolder, 'search');
const folderOf = (uid: string) => files.join(ROOT, uid);
const fileOf = (uid: string, conv: string) => files.join(folderOf(uid), `${conv}.json`);

/** The chats used last, by file, the newest at the end. */
const held = new Map<string, ChatIndex>();
let saveTimer: ReturnType<typeof setTimeout> | undefined;

// Everything waits for what was asked before: a search finds what was read a moment ago, and no file is written twice at
// once.
let last: Promise<unknown> | undefined;
function inTurn<T>(task: () => Promise<T>): Promise<T> {
  last ??= removeOldFiles().catch(() => {});
  const run = last.then(task);
  last = run.catch((error) => logFailure('The search index', error));
  return run;
}

/** Older versions kept the texts of all accounts together. */
async function removeOldFiles() {
  for (const { uri, isFolder } of await files.list(ROOT)) if (!isFolder) await files.remove(uri);
}

/** Rejects when there is a file that cannot be read now, which must not be taken for an empty one and replaced. */
async function readEntries(file: string): Promise<Entries> {
  if (!(await files.info(file))) return new Map();
  const text = await files.readText(file);
  try {
    const entries = (JSON.parse(text) as Entry[]).filter(([, , , body]) => typeof body === 'string');
    return new Map(entries.map((entry) => [entry[0], entry]));
  } catch {
    return new Map();
  }
}

async function open(file: string): Promise<ChatIndex> {
  const index = held.get(file) ?? { file, entries: await readEntries(file), unsaved: false };
  held.delete(file);
  held.set(file, index);
  for (const oldest of held.values()) {
    if (held.size <= MAX_HELD) break;
    await save(oldest);
    held.delete(oldest.file);
  }
  return index;
}

const isOver = ([, , , , expires_at]: Entry, now: number) => expires_at !== undefined && ms(expires_at) <= now;

async function save(index: ChatIndex): Promise<void> {
  if (!index.unsaved) return;
  index.unsaved = false;
  const now = serverNow();
  for (const entry of index.entries.values()) if (isOver(entry, now)) index.entries.delete(entry[0]);
  const lines = await inSlices(index.entries.values(), (entry) => JSON.stringify(entry));
  await files.writeText(index.file, `[${lines.join(',')}]`).catch((error) => {
    // A deleted text must not stay in the file for good.
    index.unsaved = true;
    logFailure('Saving the search index', error);
  });
}

/** Changes the index of one chat for the account whose keys are in memory. */
function update(conv: string, change: (entries: Entries) => boolean | Promise<boolean>): void {
  const uid = myRing()?.userId;
  if (!uid) return;
  inTurn(async () => {
    const index = await open(fileOf(uid, conv));
    if (!(await change(index.entries))) return;
    for (const id of index.entries.keys()) {
      if (index.entries.size <= MAX_ENTRIES) break;
      index.entries.delete(id);
    }
    index.unsaved = true;
    saveTimer ??= setTimeout(flushIndex, SAVE_AFTER_MS);
  }).catch(() => {});
}

/** Old rows and drafts of texts may have no kind. */
const hasText = ({ kind, body }: Message): boolean => (!kind || kind === 'text') && !!body;

/** Takes in the texts among these opened messages, and drops those that were deleted. Returns at once. */
export function indexMessages(rows: readonly Message[]): void {
  const byChat = new Map<string, Message[]>();
  for (const row of rows) {
    if (row.kind !== 'deleted' && !hasText(row)) continue;
    const chat = byChat.get(row.conversation_id);
    if (chat) chat.push(row);
    else byChat.set(row.conversation_id, [row]);
  }
  for (const [conv, chat] of byChat) {
    update(conv, async (entries) => (await inSlices(chat, (row) => put(entries, row))).includes(true));
  }
}

/** For a text that the user has just sent. What the backend has told of it meanwhile is better known. */
export function indexSent(row: Message): void {
  if (!hasText(row)) return;
  update(row.conversation_id, (entries) => !entries.has(row.id) && put(entries, row));
}

/** A slow answer must not bring their texts back. */
const deleted = new Set<string>();

/** Tells whether anything changed. */
function put(entries: Entries, row: Message): boolean {
  if (row.kind === 'deleted') deleted.add(row.id);
  if (deleted.has(row.id)) return entries.delete(row.id);
  const entry: Entry = [row.id, row.created_at, row.sender_id, row.body];
  if (row.expires_at && !row.kept_by) entry.push(row.expires_at);
  const old = entries.get(row.id);
  if (old && old.length === entry.length && old.every((value, i) => value === entry[i])) return false;
  entries.set(row.id, entry);
  return true;
}

export function removeMessages(conv: string, ids: readonly string[]): void {
  if (ids.length) update(conv, (entries) => ids.filter((id) => entries.delete(id)).length > 0);
}

/** Up to when each chat was cleared, as far as its index has heard. */
const clearedUpto = new Map<string, IsoTime>();

/** Drops what the user cleared: everything of the chat up to this time. Costs nothing when it was told before. */
export function removeCleared(conv: string, upto: IsoTime): void {
  const uid = myRing()?.userId;
  if (!uid || clearedUpto.get(fileOf(uid, conv)) === upto) return;
  clearedUpto.set(fileOf(uid, conv), upto);
  const end = ms(upto);
  update(conv, (entries) => {
    const before = entries.size;
    for (const [id, created_at] of entries.values()) if (ms(created_at) <= end) entries.delete(id);
    return entries.size < before;
  });
}

/** Read side by side, since each of many small files takes its time. */
const READ_AT_ONCE = 16;

/** The newest 100 messages that hold the words, accents and capitals aside. */
export async function searchLocal(query: string, conv?: string | null): Promise<LocalHit[]> {
  const uid = myRing()?.userId;
  const wanted = searchable(query.trim());
  if (!uid || wanted.length < 2) return [];
  return inTurn(async () => {
    const now = serverNow();
    const hits: LocalHit[] = [];
    const chats = conv ? [conv] : await chatsOf(uid);
    for (let from = 0; from < chats.length; from += READ_AT_ONCE) {
      const some = chats.slice(from, from + READ_AT_ONCE);
      const read = await Promise.all(some.map((chat) => entriesOf(fileOf(uid, chat))));
      const found = await inSlices(
        read.flatMap((entries, i) => Array.from(entries.values(), (entry) => ({ entry, chat: some[i]! }))),
        ({ entry, chat }): LocalHit | null => {
          const [id, created_at, sender_id, body] = entry;
          if (isOver(entry, now) || !searchable(body).includes(wanted)) return null;
          return { id, conversation_id: chat, created_at, sender_id, body };
        },
      );
      for (const hit of found) if (hit) hits.push(hit);
    }
    // As texts, which sort right and fast: a common word is in thousands.
    const later = (a: LocalHit, b: LocalHit) => Number(a.created_at > b.created_at);
    return hits.sort((a, b) => later(b, a) - later(a, b)).slice(0, MAX_HITS);
  });
}

async function chatsOf(uid: string): Promise<string[]> {
  const folder = folderOf(uid);
  const stored = (await files.list(folder)).map(({ name }) => name);
  const unsaved = [...held.keys()].filter((file) => file.startsWith(`${folder}/`));
  const names = [...stored, ...unsaved.map((file) => file.slice(folder.length + 1))];
  return [...new Set(names)].map((name) => name.replace(/\.json$/, ''));
}

/** For a look only: a chat that is searched does not push out those in use. */
const entriesOf = async (file: string): Promise<Entries> =>
  held.get(file)?.entries ??
  readEntries(file).catch((error) => {
    logFailure('Reading the search index', error);
    return new Map();
  });

/** Deletes all that was kept for an account. */
export async function forgetIndex(uid: string): Promise<void> {
  await inTurn(async () => {
    const folder = folderOf(uid);
    for (const file of held.keys()) if (file.startsWith(`${folder}/`)) held.delete(file);
    await files.remove(folder);
  });
}

/** Writes now what waits to be written. */
export async function flushIndex(): Promise<void> {
  clearTimeout(saveTimer);
  saveTimer = undefined;
  await inTurn(async () => {
    for (const index of held.values()) await save(index);
  });
}

appState.onAppPhase((phase) => {
  if (phase !== 'active') flushIndex();
});

onSignOut.add('searchIndex', (uid) => uid && forgetIndex(uid));
