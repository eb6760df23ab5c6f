/**
 * The phone's facilities as the app asks for them. Each has one file for the phone (`files.ts`) and a twin for the
 * browser (`files.web.ts`) that export the same names; nobody else asks which platform the app runs on.
 */

/** Small secrets and settings. Reads and writes are at once; any character may stand in a name, a value has any length. */
export interface SecureItems {
  /** Must have ended before the first `get`; the app's entry waits for it. */
  open(): Promise<void>;
  /** Null when there is no such item. Throws when the store cannot be read. */
  get(name: string): string | null;
  /** Throws when the value could not be taken. In the browser the write ends a moment later. */
  set(name: string, value: string): void;
  remove(name: string): void;
  /** Ends only when the value lies in the store for good; rejects when it could not be written. */
  keep(name: string, value: string): Promise<void>;
}

/** Larger values by key, read and written in the background. */
export interface KeyValue {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  getAllKeys(): Promise<string[]>;
  multiGet(keys: readonly string[]): Promise<[string, string | null][]>;
  multiRemove(keys: readonly string[]): Promise<void>;
  /**
   * Stored when the call returns, so that it outlives a page that ends in the same moment. Holds up the page: for short
   * values only. A `setItem` or `removeItem` of the key that is called later takes its place. Only in a browser.
   */
  setItemNow?(key: string, value: string): void;
}

export interface FileInfo {
  uri: string;
  name: string;
  /** Bytes; of a folder, all that lies in it. */
  size: number;
  isFolder: boolean;
  /** Milliseconds since the epoch; 0 when unknown. */
  modified: number;
}

export interface Transfer {
  headers?: Record<string, string>;
  method?: 'POST' | 'PUT';
  signal?: AbortSignal;
  /** Bytes; the total is 0 while it is not known. */
  onProgress?: (done: number, total: number) => void;
}

/**
 * Files by address. Folders end without a slash: `join(documentFolder, 'outbox', id)`. Missing parents are made by
 * every operation that writes, and what stood at the place is replaced only by something complete. Addresses that
 * pickers and cameras give (content: on the phone, blob: and data: in the browser) can be read, copied and uploaded.
 */
export interface Files {
  readonly documentFolder: string;
  readonly cacheFolder: string;
  /** Each name is one step, also one that came from outside: a slash in it becomes "_". */
  join(folder: string, ...names: string[]): string;
  /** Null when nothing is there. */
  info(uri: string): Promise<FileInfo | null>;
  list(folder: string): Promise<FileInfo[]>;
  makeFolder(uri: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  move(from: string, to: string): Promise<void>;
  /** A file or a folder with all in it; nothing happens when it is not there. */
  remove(uri: string): Promise<void>;
  readText(uri: string): Promise<string>;
  writeText(uri: string, text: string): Promise<void>;
  readBytes(uri: string, offset?: number, length?: number): Promise<Uint8Array>;
  writeBytes(uri: string, bytes: Uint8Array): Promise<void>;
  appendBytes(uri: string, bytes: Uint8Array): Promise<void>;
  /** Puts them in the place of those that begin at `offset`; the file stays as long as it is. */
  replaceBytes(uri: string, offset: number, bytes: Uint8Array): Promise<void>;
  freeSpace(): Promise<number>;
  /** An address that images, players and links can show: the same on the phone, a blob address in the browser. */
  showable(uri: string): Promise<string>;
  /**
   * Sends the file as the raw request body; any answer of the server resolves. Rejects with an `AbortError` when the
   * signal ends it, and with "Network request failed" when the connection does.
   */
  upload(uri: string, url: string, options?: Transfer): Promise<{ status: number; body: string }>;
  /** Fetches into a file, which appears only when it is complete; another status than a success makes none. */
  download(url: string, uri: string, options?: Transfer): Promise<{ status: number; size: number }>;
}

export interface RawKeyPair {
  /** The 32-byte private scalar. */
  priv: Uint8Array;
  /** The 65-byte uncompressed point. */
  pub: Uint8Array;
}

/** An AES key: its 32 bytes, or what `prepareKey` made of them. */
export type CipherKey = Uint8Array | CryptoKey;

/** Cryptography by the platform's own code: native on the phone, built in in the browser, with the same results. */
export interface Crypto {
  randomBytes(length: number): Uint8Array;
  sha256(data: Uint8Array): Promise<Uint8Array>;
  hkdf(secret: Uint8Array, salt: Uint8Array, info: Uint8Array, length: number): Promise<Uint8Array>;
  pbkdf2(password: Uint8Array, salt: Uint8Array, rounds: number, length: number): Promise<Uint8Array>;
  /** For a key that seals or opens many times: the browser takes in bytes anew each time, which costs as much again. */
  prepareKey(key: Uint8Array): Promise<CipherKey>;
  /** AES-256-GCM; the 16-byte tag stands at the end. */
  seal(key: CipherKey, nonce: Uint8Array, plain: Uint8Array, also?: Uint8Array): Promise<Uint8Array>;
  /** Rejects when anything was changed. */
  open(key: CipherKey, nonce: Uint8Array, locked: Uint8Array, also?: Uint8Array): Promise<Uint8Array>;
  /** A new P-256 pair, for agreement and for signing alike. */
  newKeyPair(): Promise<RawKeyPair>;
  /** The point that belongs to a private scalar. */
  publicKeyOf(priv: Uint8Array): Promise<Uint8Array>;
  /** The 32-byte x coordinate. Rejects a point that is not on the curve. */
  agree(own: RawKeyPair, theirs: Uint8Array): Promise<Uint8Array>;
  /** ECDSA with SHA-256: r and s, 64 bytes. */
  sign(priv: Uint8Array, data: Uint8Array): Promise<Uint8Array>;
  verify(pub: Uint8Array, signature: Uint8Array, data: Uint8Array): Promise<boolean>;
}

export interface Network {
  /** False until the system has told the state for the first time. */
  isKnown(): boolean;
  /** What is known now, without waiting. */
  isOnline(): boolean;
  isWifi(): boolean;
  /** Called when the state becomes known and at each change of it; returns the way to stop. */
  onNetwork(listener: (online: boolean, wifi: boolean) => void): () => void;
}

export type AppPhase = 'active' | 'inactive' | 'background';

export interface AppState {
  appPhase(): AppPhase;
  onAppPhase(listener: (phase: AppPhase) => void): () => void;
}

interface PhoneLocale {
  language: string;
  region: string;
  tag: string;
}

export interface Device {
  readonly maker: string;
  readonly model: string;
  readonly systemVersion: string;
  readonly appVersion: string;
  readonly buildNumber: string;
  /** Bytes; 0 when unknown. */
  readonly totalMemory: number;
  /** The phone's languages in the user's order. */
  locales(): PhoneLocale[];
  uses24HourClock(): boolean;
  prefersDark(): boolean;
  /** Tells a browser which language its page speaks: screen readers and translators go by it. */
  setPageLanguage(lang: string): void;
  prefersReducedMotion(): Promise<boolean>;
  /** Called when that setting changes; returns the way to stop. */
  onReducedMotion(listener: (reduced: boolean) => void): () => void;
}

export interface LayoutDirection {
  isRightToLeft(): boolean;
  /** The same, for what stays on the screen when a browser turns round. */
  useRightToLeft(): boolean;
  /** Takes effect after a reload on the phone, at once in the browser; tells whether a reload is needed. */
  setRightToLeft(on: boolean): boolean;
  reloadApp(): Promise<void>;
}

/** What a tab of the browser remembers when its page is loaded again, and forgets when it is closed. */
export interface TabMemory {
  read(name: string): string | null;
  write(name: string, text: string | null): void;
}

/** The phone's back button, or the browser's. */
export interface BackButton {
  /** The next press closes what lies open on the screen instead of leaving it. Returns the way to stop that. */
  closeFirst(close: () => void): () => void;
}

/** The phone's own lock, and small secrets behind it. In the browser there is none: nobody can be asked. */
export interface PhoneLock {
  /** False where there is none: what waits behind it would never open. */
  readonly exists: boolean;
  /** The phone can ask for a fingerprint or a face and has some lock to fall back on. */
  canAsk(): Promise<boolean>;
  /** A fingerprint or a face is enrolled. */
  hasBiometrics(): Promise<boolean>;
  /** Whether the person proved that the phone is theirs, by biometrics or by its PIN, pattern or password. */
  ask(prompt: string, cancel: string): Promise<boolean>;
  /** Whether secrets can be kept that only a fingerprint or a face gives out. */
  canGuard(): boolean;
  keep(name: string, secret: string, prompt: string): Promise<void>;
  /**
   * "missing" also when the phone destroyed the secret because its fingerprints changed; "refused" when the person did
   * not prove themselves. Any other trouble rejects.
   */
  read(name: string, prompt: string): Promise<{ secret: string } | 'missing' | 'refused'>;
  remove(name: string): Promise<void>;
}

/** What somebody chose. The address holds only while the app runs: what is needed longer must be copied. */
export interface PickedFile {
  uri: string;
  name: string;
  /** Empty when unknown. */
  mime: string;
  /** Bytes; 0 when unknown. */
  size: number;
}

export interface PickedMedium extends PickedFile {
  /** "file": neither a picture nor a film, or one that this device cannot show. */
  kind: 'image' | 'video' | 'file';
  /** As it is shown, so after turning it upright; 0 when unknown. */
  width: number;
  height: number;
  /** Duration of a video in ms; 0 when unknown. */
  durationMs: number;
}

export interface PickOptions {
  /** Films too, not only pictures. */
  videos?: boolean;
  /** One picture, for which the person may choose a square where the system offers that. */
  square?: boolean;
}

/** The system's own ways to choose or take something. Whoever closes them chose nothing. */
export interface Picker {
  /** False on a computer, where the camera would be one more file chooser. */
  hasCamera(): boolean;
  /** In the order in which they were chosen. */
  fromLibrary(options?: PickOptions & { limit?: number }): Promise<PickedMedium[]>;
  /** With the phone's own camera app. */
  fromCamera(options?: PickOptions & { maxVideoMs?: number }): Promise<PickedMedium[]>;
  /** `types`: MIME types of the files that are offered. */
  document(types?: string[]): Promise<PickedFile | null>;
}

export interface Picture {
  uri: string;
  width: number;
  height: number;
}

/** In fractions of the whole picture. */
export interface PicturePart {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface JpegOptions {
  /** The longer side has at most so many pixels. */
  side?: number;
  /** Keeps the middle of it. */
  square?: boolean;
  /** Keeps only this. */
  part?: PicturePart;
  /** A quarter turn clockwise. */
  turned?: boolean;
  quality: number;
}

export interface ImageTools {
  /** A new JPEG file of the picture, turned upright and without anything that the camera noted in it, such as the place. */
  toJpeg(uri: string, options: JpegOptions): Promise<Picture>;
  /** A new WebP file of the middle of the picture, so many pixels wide and high. What shows through it still does. */
  toSquareWebp(uri: string, side: number, quality: number): Promise<string>;
}

export interface VideoTools {
  /** A still of the film near that time as a small JPEG file, with the size of the film itself. */
  frame(uri: string, atMs?: number): Promise<Picture>;
}

/** A notification of the app's own. */
export interface Notice {
  title: string;
  body: string;
  /** Comes back with a tap; pushed notifications carry the same fields. */
  data: Record<string, unknown>;
  /** The phone's notification channel. */
  channel: string;
  silent?: boolean;
  /** Names what it tells of, so that of the browser's tabs, which all hear of it, one tells it. */
  about?: string;
}

export interface NoticeTap {
  /** Another one for each notification. */
  id: string;
  /** The button; null for a tap on the notification itself. */
  action: string | null;
  data: Record<string, unknown>;
}

/** How a kind of notification sounds, and under which name the phone's settings list it. */
export interface NoticeChannel {
  id: string;
  name: string;
  /** File name; without one it is the phone's own sound. */
  sound?: string;
  /** Rings, and may show on the lock screen who calls. */
  isCall?: boolean;
}

interface NoticeButton {
  id: string;
  title: string;
  opensApp: boolean;
  isDestructive?: boolean;
}

export interface Notifications {
  /** Whether a sender outside can reach this device. Where none can, the running app itself has to notify. */
  readonly isReachable: boolean;
  /** The device's token at the push service of its system; empty when there is none. */
  deviceToken(): Promise<string>;
  /** Rejects when the push service can't be asked. */
  serviceToken(projectId: string): Promise<string>;

  setChannels(channels: readonly NoticeChannel[]): Promise<void>;
  /** The buttons of the notifications of a category. */
  setButtons(category: string, buttons: readonly NoticeButton[]): Promise<void>;
  /** Asked about each one that arrives while the app is in front. */
  setFilter(isShown: (data: Record<string, unknown>) => boolean): void;

  /** Takes the place of an earlier one of the same id. */
  show(id: string, notice: Notice): Promise<void>;
  /**
   * Shows it at this time in ms. On the phone the system does so, whether the app runs or not; the browser shows it when a
   * page of the app is open, late if need be. An earlier one of the same id is replaced.
   */
  schedule(id: string, at: number, notice: Notice): Promise<void>;
  cancel(id: string): Promise<void>;
  /** What the user has not swiped away yet, pushed ones too. */
  shown(): Promise<Pick<NoticeTap, 'id' | 'data'>[]>;
  /** Takes the id that `shown` gave. */
  dismiss(id: string): Promise<void>;
  /** Called for each tap, at once for the one that opened the app; returns the way to stop. */
  onTap(listener: (tap: NoticeTap) => void): () => void;
}

/** Names of which only one running copy of the app may have each: the tabs of a browser share what the app keeps. */
export interface Claims {
  /**
   * Tells whether the name was free, or became so within `patience` ms. It then belongs to this copy until that ends,
   * however it ends.
   */
  claim(name: string, patience?: number): Promise<boolean>;
  /** Called when another copy of the app has ended, once what it stored last can be read. */
  onOtherEnded(listener: () => void): void;
}

export interface AddressBookEntry {
  /** Empty when the contact has none. */
  name: string;
  /** As they were typed in. */
  numbers: string[];
}

/** The contacts of the phone. A browser shows a page none but those that the user hands it. */
export interface AddressBook {
  /** False where it cannot be read: nobody needs to be asked for it. */
  readonly exists: boolean;
  /** Needs the permission "contacts". */
  read(): Promise<AddressBookEntry[]>;
  /** Lets the user choose some, where the browser can. It follows a tap; nobody is chosen when the user closes it. */
  choose?(): Promise<AddressBookEntry[]>;
  /** Lets the user choose one to pass on; null when the user closes it. On the phone it needs the permission "contacts". */
  chooseOne?(): Promise<AddressBookEntry | null>;
}

/** A sound on its way into a file, which begins with the first `record`. */
export interface Recording {
  record(): void;
  /** `record` goes on from there. */
  pause(): void;
  isRecording(): boolean;
  /** Length of the recording so far, in ms. */
  duration(): number;
  /** How loud it is now, in dB: from -160 to 0. */
  level(): number;
  /** Closes the microphone and gives the address of the file, or null when there is none. */
  finish(): Promise<string | null>;
  /** Closes the microphone and keeps nothing. */
  drop(): Promise<void>;
}

/** The microphone. Needs the permission "microphone". */
export interface Recorder {
  /** `bitRate`: bits per second. Rejects when the microphone can't be had. */
  open(bitRate: number): Promise<Recording>;
}

/** Ways for a file to leave the app. */
export interface Sharing {
  /** Whether this device has a list of apps to hand files to. */
  canShare(): boolean;
  /** Opens that list. Ends when the person chose, or did not. */
  share(uri: string, what: { name: string; mime: string; title?: string }): Promise<void>;
  /** Hands a file to an app that can open it. A browser puts it among its downloads, where a tap does that. */
  open(uri: string, what: { name: string; mime: string }): Promise<void>;
  /**
   * Puts a photo or a film among those of the phone. "refused": the person did not allow it; "shown": the system itself
   * tells that the file was saved, as browsers do.
   */
  saveToGallery(uri: string, what: { name: string; mime: string }): Promise<'saved' | 'refused' | 'shown'>;
}

/** Plays the ringtone, and the ringback tone while another phone rings. */
export interface Ringer {
  /** `file`: a sound of the app. `whenSilent`: also on a phone that was put on silent. Returns the way to stop. */
  play(file: number, how: { loops: boolean; volume: number; whenSilent: boolean }): () => void;
}

/** Degrees. */
export interface Place {
  lat: number;
  lng: number;
}

export interface Position {
  /** Where this device is, about as exact as a street. Rejects when it can't be found or may not be asked for. */
  now(): Promise<Place>;
  /** The same for whom a part of the town will do, and where the device was up to ten minutes ago: found faster. */
  rough(): Promise<Place>;
}

/** A text, or the address of a file that another app lends. */
export interface SharedPiece {
  value: string;
  mime: string;
}

/** What people send here from other apps. */
export interface ShareTarget {
  /** Called once for each share, at once for one that came before. Returns the way to stop. */
  onShare(listener: (pieces: SharedPiece[]) => void): () => void;
}
