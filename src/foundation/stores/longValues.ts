/**
 * Preference values that are too long for a secure item, each in its own text file. Reads and writes are synchronous.
 */
import { Directory, File, Paths } from 'expo-file-system';
import { encodeName } from '@/platform/secureItems';

export interface LongValues {
  /** Values with more characters than this belong here. */
  readonly above: number;
  read(name: string): string | null;
  write(name: string, value: string): void;
  remove(name: string): void;
}

const folder = new Directory(Paths.document, 'prefs');

const fileName = (name: string) => `${encodeName(name)}.txt`;

const fileOf = (name: string) => new File(folder, fileName(name));
/** New content is written here before it replaces the old file, so that a full disk or a killed app damages neither. */
const nextFileOf = (name: string) => new File(folder, `${fileName(name)}.next`);

export const longValues: LongValues = {
  above: 1800,

  read(name) {
    const file = fileOf(name);
    if (file.exists) return file.textSync();
    const next = nextFileOf(name);
    return next.exists ? next.textSync() : null;
  },

  write(name, value) {
    folder.create({ intermediates: true, idempotent: true });
    const next = nextFileOf(name);
    next.write(value);
    next.moveSync(fileOf(name), { overwrite: true });
  },

  remove(name) {
    for (const file of [fileOf(name), nextFileOf(name)]) if (file.exists) file.delete();
  },
};
