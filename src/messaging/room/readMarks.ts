/** Tells the backend and this device how far the user has read in an open chat, while the chat is really seen. */

import { logFailure } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { notifications } from '@/platform/notifications';
import { queueMarkRead } from '../actionQueue';
import { readLocally, setReadingChat } from '../list/chatList';
import { ms } from '../mergeMessages';
import { readsAtOnce } from '../messageService';

const MARK_EVERY_MS = 2000;

interface Reading {
  /** Whether the newest messages are loaded, so that the last one on the screen is really the last. */
  isReady(): boolean;
  /** Time in ms of the newest message of somebody else; 0 when there is none. */
  newest(): number;
  /** The user's read mark as stored on the backend; also null while the user hides read receipts. */
  known(): string | null | undefined;
  isGroup(): boolean;
}

export class ReadMarks {
  private isVisible = false;
  private upTo = 0;
  private markedAt = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly conv: string,
    /** The chat list shows the chat as unread, perhaps only because the user wanted that. */
    private isUnread: boolean,
    private readonly reading: Reading,
  ) {}

  setVisible(visible: boolean): void {
    if (visible === this.isVisible) return;
    this.isVisible = visible;
    if (visible) {
      readsAtOnce.add(this.tellsReads);
      setReadingChat(this.conv);
      clearNotifications(this.conv).catch((error) => logFailure('Clearing notifications', error));
      this.look();
    } else {
      // What was on the screen was read, even if the user left before the next mark was due.
      if (this.timer && this.isNeeded()) this.mark();
      clearTimeout(this.timer);
      this.timer = undefined;
      readsAtOnce.delete(this.tellsReads);
      setReadingChat(null, this.conv);
    }
  }

  /** In a group somebody may see when the message came, but not when it was read. */
  private readonly tellsReads = (conv: string): boolean =>
    conv === this.conv && this.reading.isReady() && !this.reading.isGroup() && !!this.reading.known();

  private isNeeded(): boolean {
    return this.isUnread || this.reading.newest() > Math.max(this.upTo, ms(this.reading.known()));
  }

  /** Something came or was loaded. */
  look(): void {
    if (!this.isVisible || this.timer || !this.reading.isReady() || !this.isNeeded()) return;
    const wait = this.markedAt + MARK_EVERY_MS - Date.now();
    if (wait <= 0) this.mark();
    else {
      this.timer = setTimeout(() => {
        this.timer = undefined;
        this.look();
      }, wait);
    }
  }

  private mark(): void {
    this.markedAt = Date.now();
    this.upTo = Math.max(this.upTo, this.reading.newest());
    this.isUnread = false;
    // With a time, so that a mark that waits for the network never covers what was not seen.
    const upTo = this.upTo ? new Date(this.upTo).toISOString() : undefined;
    queueMarkRead(this.conv, upTo).catch((error) => logFailure('Marking a chat as read', error));
    if (this.upTo) RuzuCall.setSeen(this.conv, this.upTo);
    readLocally(this.conv);
  }

  close(): void {
    this.setVisible(false);
  }
}

/** Those that name a message are left: reminders that the user set, and what the phone's own part takes away itself. */
async function clearNotifications(conv: string): Promise<void> {
  RuzuCall.clearChatNotifications(conv);
  for (const { id, data } of await notifications.shown()) {
    if (data.conversationId !== conv || typeof data.messageId === 'string' || data.type === 'call') continue;
    await notifications.dismiss(id);
  }
}
