/** React Native's modules for requests, sockets and blobs. The requests really go out, to the test's backend. */
import { host, type Socket, stored } from './host';

type Emit = (event: string, data: unknown) => void;
interface BlobPart {
  blobId: string;
  offset: number;
  size: number;
}
type RequestBody = { string?: string; base64?: string; blob?: BlobPart } | null;

const NO_NETWORK = 'Unable to resolve host';

export function networkModules(emit: Emit): Record<string, object> {
  const blobs = new Map<string, Buffer>();
  // A part is a window into a stored blob: offset 2 and size 3 give bytes 2 to 4. It throws for an
  // id that was never stored or has been released.
  const contentOf = ({ blobId, offset, size }: BlobPart) => blobs.get(blobId)!.subarray(offset, offset + size);
  const aborted = new Set<number>();
  const sockets = new Map<number, Socket>();

  // A blob goes before base64, and base64 before text. Without data the result is `undefined`, so
  // the request has no body.
  function bodyOf(data: RequestBody) {
    if (data?.blob) return contentOf(data.blob);
    if (data?.base64 !== undefined) return stored(data.base64, 'base64');
    return data?.string;
  }

  // Sends the events in the order that React Native expects: the response, then the data. The end
  // follows from `sendRequest` once this resolves.
  async function send(id: number, url: string, init: RequestInit, type: string) {
    const answer = await host.fetch(url, init);
    const content = stored(await answer.arrayBuffer());
    // Aborting doesn't stop the request itself, it only silences its events. Ids stay in
    // `aborted`, so an id must not be used again.
    if (aborted.has(id)) return;
    emit('didReceiveNetworkResponse', [id, answer.status, Object.fromEntries(answer.headers), url]);
    if (type === 'blob') {
      // The script gets only a reference: request 7 leaves its content under `response 7` until
      // `release` is called.
      const blobId = `response ${id}`;
      blobs.set(blobId, content);
      emit('didReceiveNetworkData', [id, { blobId, offset: 0, size: content.length }]);
    } else emit('didReceiveNetworkData', [id, content.toString(type === 'base64' ? 'base64' : 'utf8')]);
  }

  return {
    Networking: {
      sendRequest(
        method: string,
        url: string,
        id: number,
        headers: [string, string][],
        data: RequestBody,
        type: string,
      ) {
        // `fetch` refuses a GET or HEAD request that has a body.
        const init = { method, headers, body: method === 'GET' || method === 'HEAD' ? undefined : bodyOf(data) };
        // Without a network, the request fails through the same path as a real error, and the
        // script reads `Error: Unable to resolve host`.
        const sent = host.isOnline() ? send(id, url, init as RequestInit, type) : Promise.reject(new Error(NO_NETWORK));
        // Checks again, because the abort may have come after the data.
        const end = (error: string | null) => aborted.has(id) || emit('didCompleteNetworkResponse', [id, error, false]);
        sent.then(
          () => end(null),
          (error) => end(String(error)),
        );
      },
      abortRequest: (id: number) => void aborted.add(id),
    },

    BlobModule: {
      getConstants: () => ({ BLOB_URI_SCHEME: 'content', BLOB_URI_HOST: 'app.ruzuvavi.blobs' }),
      createFromParts(parts: ({ type: 'string'; data: string } | { type: 'blob'; data: BlobPart })[], id: string) {
        const contents = parts.map((part) => (part.type === 'string' ? stored(part.data) : contentOf(part.data)));
        // Joining copies the bytes, so the new blob outlives the release of its parts. Text counts
        // in UTF-8 bytes: `é` adds two.
        blobs.set(id, host.Buffer.concat(contents));
      },
      release: (id: string) => void blobs.delete(id),
    },
    FileReaderModule: {
      readAsText: async (blob: BlobPart) => contentOf(blob).toString(),
      readAsDataURL: async (blob: BlobPart) =>
        `data:application/octet-stream;base64,${contentOf(blob).toString('base64')}`,
    },

    WebSocketModule: {
      connect(url: string, _protocols: string[], _options: object, id: number) {
        const socket = host.connect(url, {
          open: () => emit('websocketOpen', { id, protocol: '' }),
          // Events carry binary data as base64 text, and `sendBinary` undoes the same encoding on
          // the way out.
          message: (data, isBinary) =>
            emit('websocketMessage', {
              id,
              type: isBinary ? 'binary' : 'text',
              data: stored(data).toString(isBinary ? 'base64' : 'utf8'),
            }),
          closed: (code) => emit('websocketClosed', { id, code, reason: '' }),
        });
        sockets.set(id, socket);
      },
      // Does nothing for an id without a socket. Closed sockets stay in the map, so sending on one
      // is left to the host.
      send: (text: string, id: number) => sockets.get(id)?.send(text),
      sendBinary: (base64: string, id: number) => sockets.get(id)?.send(stored(base64, 'base64')),
      // The code and reason aren't passed on. The script learns of the end from `websocketClosed`,
      // with the code that the host reports.
      close: (_code: number, _reason: string, id: number) => sockets.get(id)?.close(),
    },
  };
}
