/** Requirements for every implementation of `Files`. They run against the test double and in a real browser. */
import type { Files } from '@/platform/types';

/**
 * Compares the JSON texts, so arrays and objects match by content and the order of their keys
 * counts. A `Uint8Array` would turn into an object with numbered keys, which is why the cases
 * spread bytes into plain arrays first.
 */
function same(actual: unknown, expected: unknown) {
  const [is, wanted] = [JSON.stringify(actual), JSON.stringify(expected)];
  if (is !== wanted) throw new Error(`is ${is}, should be ${wanted}`);
}

/**
 * Turns the outcome into text. A call that succeeds against expectation gives 'done' and fails the
 * comparison with the expected message.
 */
const failure = (work: Promise<unknown>) =>
  work.then(
    () => 'done',
    (error: Error) => error.message,
  );

/**
 * Each case needs a folder of its own that starts empty, because some compare the complete list of
 * what is in it.
 */
export const fileCases: [what: string, run: (files: Files, folder: string) => Promise<void>][] = [
  [
    'a name from outside stays inside its folder and comes back as it was',
    async (files, folder) => {
      const file = files.join(folder, 'new', 'Reçu 50% #1?.pdf');
      // 'é' takes two bytes in UTF-8, so the size of 2 below counts bytes and not characters.
      await files.writeText(file, 'é');
      const { name, size, isFolder } = (await files.info(file))!;
      same([name, size, isFolder], ['Reçu 50% #1?.pdf', 2, false]);
      same(
        (await files.list(files.join(folder, 'new'))).map((found) => found.uri),
        [file],
      );
      // None of these names may lead out of the folder or stand for the folder itself. Each
      // becomes an ordinary name, for example '.._.._up', and no two become the same one.
      for (const name of ['../../up', '..', '']) await files.writeText(files.join(folder, name), '');
      same((await files.list(folder)).map((found) => found.name).sort(), ['.._.._up', '_', '__', 'new']);
    },
  ],
  [
    'parts of a file can be read, and pieces put behind it at the same time all arrive',
    async (files, folder) => {
      const file = files.join(folder, 'bytes');
      await files.writeBytes(file, new Uint8Array([1, 2, 3, 4, 5]));
      // The arguments are a start and a length. Without a length the rest is read, and a start
      // behind the end gives no bytes instead of an error.
      const parts = [files.readBytes(file, 1, 3), files.readBytes(file, 3), files.readBytes(file, 9, 3)];
      same(
        (await Promise.all(parts)).map((bytes) => [...bytes]),
        [[2, 3, 4], [4, 5], []],
      );
      // The four calls overlap, so their order is open. That is why the bytes are sorted before
      // the comparison, and only the first five are compared by position later.
      await Promise.all([6, 7, 8, 9].map((byte) => files.appendBytes(file, new Uint8Array([byte]))));
      same([...(await files.readBytes(file))].sort(), [1, 2, 3, 4, 5, 6, 7, 8, 9]);
      await files.replaceBytes(file, 1, new Uint8Array([0, 0]));
      const changed = [...(await files.readBytes(file))];
      same([changed.slice(0, 5), changed.length], [[1, 0, 0, 4, 5], 9]);
    },
  ],
  [
    'a copy or move replaces what was there, and a missing source costs nothing',
    async (files, folder) => {
      const at = (...names: string[]) => files.join(folder, ...names);
      await files.writeText(at('a', 'in', 'file'), 'new');
      await files.makeFolder(at('a', 'empty'));
      await files.writeText(at('b', 'old'), 'old');
      // The copy replaces the folder and doesn't merge into it: 'old' is gone. The size of 3 for
      // 'in' is that of the file inside it.
      await files.copy(at('a'), at('b'));
      same((await files.list(at('b'))).map((found) => [found.name, found.isFolder, found.size]).sort(), [
        ['empty', true, 0],
        ['in', true, 3],
      ]);
      await files.move(at('b'), at('c'));
      same([await files.info(at('b')), await files.readText(at('c', 'in', 'file'))], [null, 'new']);

      await files.writeText(at('one'), '1');
      await files.writeText(at('two'), '2');
      await files.move(at('one'), at('two'));
      // Moving a file onto itself must keep it. Removing the target first would lose the only
      // copy.
      await files.move(at('two'), at('two'));
      // 'one' has already been moved away, so both calls must fail before they touch 'two', which
      // still holds '1'.
      for (const work of [files.copy(at('one'), at('two')), files.move(at('one'), at('two'))]) {
        same(await failure(work), 'There is no such file');
      }
      same(await files.readText(at('two')), '1');
    },
  ],
  [
    'what was removed is gone, and removing nothing is no failure',
    async (files, folder) => {
      await files.writeText(files.join(folder, 'x', 'y'), 'z');
      await files.remove(files.join(folder, 'x'));
      await files.remove(files.join(folder, 'x'));
      same([await files.info(files.join(folder, 'x', 'y')), await files.list(folder)], [null, []]);
    },
  ],
];
