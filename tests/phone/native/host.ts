/** What the stand-ins for a phone's native side use of Node. */
import type * as NodeCrypto from 'node:crypto';

/** What a phone keeps when the app is closed. */
export interface Disk {
  files: Map<string, Uint8Array>;
  folders: Set<string>;
  /** The rows of the key-value table. */
  values: Map<string, string>;
  secrets: Map<string, string>;
}

export interface Socket {
  send(data: string | Uint8Array): void;
  close(): void;
}

export interface Host {
  disk: Disk;
  /** Whether the phone has a network. */
  isOnline(): boolean;
  fetch: typeof fetch;
  connect(
    url: string,
    on: { open(): void; message(data: Uint8Array, isBinary: boolean): void; closed(code: number): void },
  ): Socket;
  crypto: typeof NodeCrypto;
  Buffer: typeof Buffer;
  setTimeout(callback: () => void, ms: number): number;
  setInterval(callback: () => void, ms: number): number;
  clearTimer(id: number | undefined): void;
  /** Shows a notification. */
  notify(text: string): void;
  log(text: string, level: number): void;
  /** Errors that nothing in the app has caught. */
  fail(error: unknown): void;
}

export let host: Host;
export const setHost = (given: Host) => {
  host = given;
};

/** Node's objects belong to another realm, where `instanceof` fails. So bytes are copied on their way in. */
export function bytesOf(data: string | ArrayBuffer | ArrayBufferView): Uint8Array<ArrayBuffer> {
  const from = stored(data);
  const bytes = new Uint8Array(from.length);
  for (let i = 0; i < from.length; i++) bytes[i] = from[i]!;
  return bytes;
}

/** The same bytes as an object of Node. */
export function stored(data: string | ArrayBuffer | ArrayBufferView, encoding?: BufferEncoding): Buffer {
  if (typeof data === 'string') return host.Buffer.from(data, encoding);
  if (!ArrayBuffer.isView(data)) return host.Buffer.from(new Uint8Array(data));
  return host.Buffer.from(new Uint8Array(data.buffer, data.byteOffset, data.byteLength));
}
