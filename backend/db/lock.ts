import { linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

const alive = (pid: number) => {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
};

/** When the process began, in ticks since the machine did; undefined where the system does not tell. */
const began = (pid: number) => {
  try {
    return readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ')[19];
  } catch {
    return undefined;
  }
};

/**
 * Keeps a second process off a data folder: two on one folder would silently destroy it. The lock of a killed process
 * is recognised by its process id and, because ids are used again, by the time that process began.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const file = `${folder}.lock`;
  const own = `${process.pid} ${began(process.pid) ?? ''}`;
  const refuse = (pid?: string) =>
    new Error(`The data folder ${folder} is in use by process ${pid}. Stop that one first, or choose another folder.`);
  for (let isStale = false; ; isStale = true) {
    const written = `${file}.${process.pid}`;
    try {
      // Linked, so that nobody ever sees it empty.
      writeFileSync(written, own);
      linkSync(written, file);
      // Two that found the same stale lock at once may both have removed it: the later one has the folder.
      if (isStale) await new Promise((resolve) => setTimeout(resolve, 100));
      const holder = readFileSync(file, 'utf8');
      if (holder !== own) throw refuse(holder.split(' ')[0]);
      return () => rmSync(file, { force: true });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    } finally {
      rmSync(written, { force: true });
    }
    const [pid, start] = readFileSync(file, 'utf8').split(' ');
    if (Number(pid) > 0 && alive(Number(pid)) && (began(Number(pid)) ?? '') === (start ?? '')) throw refuse(pid);
    rmSync(file, { force: true });
  }
}
