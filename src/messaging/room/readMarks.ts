/** Marks an open chat as read, on the backend and on this device, while the user can see it. */

import { logFailure } from '@/foundation/errors';
import { RuzuCall } from '@/foundation/phone/companion';
import { notifications } from '@/platform/notifications';
import { queueMarkRead } from '../actionQueue';
import { readLocally, setReadingChat } from '../list/chatList';
import { ms } from '../mergeMessages';
import { readMarkChecks } from '../messageService';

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
    /** Whether the chat list shows the chat as unread, perhaps only because the user marked it so. */
    private isUnread: boolean,
    private readonly reading: Reading,
  ) {}

  setVisible(visible: boolean): void {
    if (visible === this.isVisible) return;
    this.isVisible = visible;
    if (visible) {
      readMarkChecks.add(this.tellsReads);
      setReadingChat(this.conv);
      clearNotifications(this.conv).catch((error) => logFailure('Clearing notifications', error));
      this.look();
    } else {
      // What was on the screen was read, even if the user left before the next mark was due or the chat had loaded.
      if (this.hasUnmarked()) this.mark();
      clearTimeout(this.timer);
      this.timer = undefined;
      readMarkChecks.delete(this.tellsReads);
      setReadingChat(null, this.conv);
    }
  }

  /**
   * Whether this chat's read marks make delivery reports unnecessary. Not in groups, where some members can see when a
   * message was delivered but not when it was read.
   */
  private readonly tellsReads = (conv: string): boolean =>
    conv === this.conv && this.reading.isReady() && !this.reading.isGroup() && !!this.reading.known();

  private hasUnmarked(): boolean {
    return this.reading.newest() > Math.max(this.upTo, ms(this.reading.known()));
  }

  /** Called when messages arrive or load. Marks them as read if needed. */
  look(): void {
    if (!this.isVisible || this.timer || !this.reading.isReady() || !(this.isUnread || this.hasUnmarked())) return;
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
    // Includes a time, so that a mark that is delayed offline never covers messages that the user hasn't seen.
    const upTo = this.upTo ? new Date(this.upTo).toISOString() : undefined;
    queueMarkRead(this.conv, upTo).catch((error) => logFailure('Marking a chat as read', error));
    if (this.upTo) RuzuCall.setSeen(this.conv, this.upTo);
    readLocally(this.conv);
  }

  close(): void {
    this.setVisible(false);
  }
}

/**
 * Removes the notifications of a chat. Those with a message id stay: they are the user's reminders, or the native part
 * removes them itself.
 */
async function clearNotifications(conv: string): Promise<void> {
  RuzuCall.clearChatNotifications(conv);
  for (const { id, data } of await notifications.shown()) {
    if (data.conversationId !== conv || typeof data.messageId === 'string' || data.type === 'call') continue;
    await notifications.dismiss(id);
  }
}
