/** The operations of the native module `RuzuCall`. A build may lack the module or, if it is older, some of the operations. */

export interface PhoneStatus {
  notifications: boolean;
  fullScreen: boolean;
  /** Permission to draw over other apps. Undefined in builds that never do. */
  overlay?: boolean;
  /** Exempt from battery optimisation. */
  battery: boolean;
  /** False when the manufacturer's own permission to show on the lock screen is missing. */
  lockScreen?: boolean;
  /** False when the manufacturer's own permission to open windows from the background is missing. */
  popup?: boolean;
  /** The manufacturer's name in lower case. */
  brand: string;
}

/** Options for long operations. Modules that don't support them ignore them. */
export interface LongWork {
  signal?: AbortSignal;
  /** From 0 to 1. */
  onProgress?(done: number): void;
}

/** Files are passed as URIs, keys and salts as base64. */
export interface Operations {
  setCallMode(on: boolean): void;
  startCallService(video: boolean, title: string): void;
  stopCallService(): void;
  pingCallService(): void;
  stopRinging(callId: string): void;
  startRingtone(): void;
  stopRingtone(): void;
  testRing(): void;
  setProximity(on: boolean): void;
  /** Phones with Android 7 or little memory have no picture-in-picture. */
  hasPictureInPicture(): Promise<boolean>;
  setPictureInPicture(allowed: boolean): void;
  isInPictureInPicture(): boolean;
  enterPictureInPicture(): boolean;
  setEchoSoftware(on: boolean): void;
  getEchoSoftware(): boolean;
  setBackgroundBlur(on: boolean): boolean;
  linkBandwidthKbps(): number;
  setFullScreenCalls(on: boolean): void;
  getFullScreenCalls(): boolean;
  canUseFullScreen(): boolean;

  /** `keys`: a JSON object that maps key ids to private keys. */
  setE2EKeys(userId: string, keys: string): void;
  clearE2EKeys(): void;
  encryptFile(source: string, destination: string, key: string): Promise<void>;
  decryptFile(source: string, destination: string, key: string): Promise<void>;
  splitFile(source: string, folder: string, partBytes: number): Promise<string[]>;
  joinFiles(parts: readonly string[], destination: string): Promise<void>;
  /** Uses HMAC-SHA-256 and returns 32 bytes. */
  pbkdf2(password: string, salt: string, rounds: number): Promise<string>;

  /** `quality`: 0 saves data, 1 is balanced, 2 is HD. */
  compressVideo(
    source: string,
    destination: string,
    width: number,
    height: number,
    quality: number,
    work?: LongWork,
  ): Promise<string>;
  trimVideo(
    source: string,
    destination: string,
    width: number,
    height: number,
    quality: number,
    startMs: number,
    endMs: number,
    work?: LongWork,
  ): Promise<string>;

  canTranscribe(): boolean;
  transcribe(file: string, locale: string): Promise<string>;
  canLiveCaption(): boolean;
  startLiveCaptions(locale: string): boolean;
  pauseLiveCaptions(paused: boolean): void;
  stopLiveCaptions(): void;
  /** Returns "SAME" when the text is already in that language. */
  translate(text: string, language: string, noDownload: boolean): Promise<string>;
  downloadTranslation(language: string, inBackground: boolean): Promise<boolean>;
  /** `choices`: JSON in which `off` lists chats without translation, and `to` maps a chat to its language. */
  setTranslatePrefs(language: string, choices: string): void;

  setSeen(chatId: string, time: number): void;
  setOpenChat(chatId: string | null): void;
  clearChatNotifications(chatId: string): void;
  /** `chatIds`: a JSON list. */
  setLockedChats(chatIds: string): void;
  /** `start` and `end`: minutes after midnight. */
  setQuietHours(on: boolean, start: number, end: number): void;
  pushCaps(): string[];
  /** Returns a JSON list. Each reply is returned only once. */
  takePendingReplies(): string;

  startLiveLocation(messageId: string, token: string, key: string, until: number, title: string): void;
  /** Null stops all shares. */
  stopLiveLocation(messageId: string | null): void;
  liveShares(): unknown[];

  phoneStatus(): PhoneStatus | null;
  canDrawOverlays(): boolean;
  isIgnoringBatteryOptimizations(): boolean;
  openNotificationSettings(): void;
  openFullScreenSettings(): void;
  openBatterySettings(): void;
  openOverlay(): void;
  openAutostart(): void;
  openOtherPermissions(): void;
  /** Keeps the window out of screenshots and recordings. */
  setSecure(on: boolean): void;

  startSmsCode(): boolean;
  stopSmsCode(): void;
}

export type FileWork = Pick<Operations, 'encryptFile' | 'decryptFile' | 'splitFile' | 'joinFiles'>;

export interface IncomingCallNotice {
  callId: string;
  conversationId: string;
  video: boolean;
  group: boolean;
  groupTitle: string;
  callerName: string;
}

export interface Events {
  onIncomingCall(notice: IncomingCallNotice): void;
  onCallCancelled(call: { callId: string; status: string }): void;
  onHangUp(): void;
  onCallTick(): void;
  onCaption(caption: { text: string; final: boolean }): void;
  onCaptionError(error: { reason?: string }): void;
  onBlurError(): void;
  onSmsCode(sms: { code: string }): void;
}

export interface Subscription {
  remove(): void;
}

export type NativeModule = Partial<Operations> & {
  addListener?<E extends keyof Events>(event: E, listener: Events[E]): Subscription;
};
