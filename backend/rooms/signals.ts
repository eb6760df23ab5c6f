import type { SignalResponse } from '@livekit/protocol';
import type { WebSocket } from 'ws';
import { proto } from './libraries.ts';

/** Bytes that may queue for a slow client before its socket is closed. */
const MAX_UNSENT = 4 << 20;
/** Clients send something every five seconds. */
const CLIENT_TIMEOUT_MS = 16_000;

/** The signalling connection to a person's client. When its socket is lost, the client opens another one. */
export class Signals {
  /** When the socket was lost. Undefined while there is one. */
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

  /** Returns false if the message could not be sent. */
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

  /** Closes a socket whose client has disappeared without closing it. */
  check(now: number) {
    if (now - this.heard > CLIENT_TIMEOUT_MS) this.socket?.terminate();
  }

  close() {
    this.socket?.close(1000);
  }
}
