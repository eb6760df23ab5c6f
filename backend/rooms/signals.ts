import type { SignalResponse } from '@livekit/protocol';
import type { WebSocket } from 'ws';
import { proto } from './libraries.ts';

/** Bytes that may queue for a slow client before its socket is closed. */
const MAX_UNSENT = 4 << 20;
/** Clients say something every five seconds. */
const SILENCE = 16_000;

/** How a person's client and this server arrange a call. The client opens another socket when one is lost. */
export class Signals {
  /** Since when there has been no socket. */
  awaySince?: number;
  private heard = Date.now();
  private socket?: WebSocket;

  get isOpen() {
    return this.socket !== undefined;
  }

  attach(socket: WebSocket) {
    this.socket?.terminate();
    this.socket = socket;
    this.heard = Date.now();
    this.awaySince = undefined;
    socket.on('message', () => {
      this.heard = Date.now();
    });
    socket.on('close', () => {
      if (this.socket !== socket) return;
      this.socket = undefined;
      this.awaySince = Date.now();
    });
  }

  /** Gives false when it could not be sent. */
  send(message: SignalResponse['message']): boolean {
    const { socket } = this;
    if (!socket || socket.readyState !== socket.OPEN) return false;
    if (socket.bufferedAmount > MAX_UNSENT) {
      socket.terminate();
      return false;
    }
    socket.send(new proto.SignalResponse({ message }).toBinary());
    return true;
  }

  /** Cuts off a socket whose other end is gone without a word. */
  check(now: number) {
    if (now - this.heard > SILENCE) this.socket?.terminate();
  }

  close() {
    this.socket?.close(1000);
  }
}
