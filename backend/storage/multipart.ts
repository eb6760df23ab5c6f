// Streams the file in a form, so that it never has to fit into memory.
import { badRequest } from './errors.ts';

const LINE = Buffer.from('\r\n');
const HEAD_END = Buffer.from('\r\n\r\n');
const MAX_HEAD = 16 << 10;
const MAX_FIELD = 64 << 10;

interface FormFile {
  contentType: string | undefined;
  /** The plain fields before the file. */
  fields: Map<string, string>;
  body: AsyncIterable<Buffer>;
}

/** Returns the form's file, or null if it has none. The file's body must be read to the end. */
export async function readForm(source: AsyncIterable<Uint8Array>, contentType: string): Promise<FormFile | null> {
  const name = /;\s*boundary=(?:"([^"]+)"|([^;\s]+))/i.exec(contentType);
  if (!name) throw badRequest('The form has no boundary');
  const mark = Buffer.from(`\r\n--${name[1] ?? name[2]}`);
  const chunks = source[Symbol.asyncIterator]();
  // The first boundary has no line break before it. Adding one makes all boundaries look alike.
  let rest: Buffer = LINE;

  async function more() {
    const next = await chunks.next();
    if (next.done) throw badRequest('The form ended too early');
    rest = Buffer.concat([rest, next.value]);
  }
  async function upTo(end: Buffer, limit: number) {
    let at = rest.indexOf(end);
    while (at < 0) {
      if (rest.length > limit) throw badRequest('A part of the form is too long');
      await more();
      at = rest.indexOf(end);
    }
    const found = rest.subarray(0, at);
    rest = rest.subarray(at + end.length);
    return found;
  }
  async function* body() {
    while (true) {
      const at = rest.indexOf(mark);
      const safe = at < 0 ? rest.length - mark.length : at;
      if (safe > 0) {
        yield rest.subarray(0, safe);
        rest = rest.subarray(safe);
      }
      if (at >= 0) break;
      await more();
    }
    // Discards what follows the file, so that the client can finish sending.
    while (!(await chunks.next()).done);
  }

  await upTo(mark, MAX_HEAD);
  const fields = new Map<string, string>();
  while (true) {
    while (rest.length < 2) await more();
    if (rest.subarray(0, 2).toString() === '--') return null;
    const head = (await upTo(HEAD_END, MAX_HEAD)).toString();
    const field = /;\s*name="([^"]*)"/i.exec(head)?.[1] ?? '';
    if (/;\s*filename\*?=/i.test(head)) {
      return { contentType: /^content-type:\s*(.+)$/im.exec(head)?.[1]?.trim(), fields, body: body() };
    }
    fields.set(field, (await upTo(mark, MAX_FIELD)).toString());
  }
}
