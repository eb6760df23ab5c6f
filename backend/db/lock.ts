import { linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

const alive = (pid: number) => {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
};

/** The start time of a process, in clock ticks since boot. Undefined where the system does not provide it. */
const began = (pid: number) => {
  try {
    return readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ')[19];
  } catch {
    return undefined;
  }
};

/**
 * Locks a data folder, because two processes on one folder would silently destroy it. The lock of a killed process is
 * recognised by its process id and start time, since ids are reused.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const file = `${folder}.lock`;
  const own = `${process.pid} ${began(process.pid) ?? ''}`;
  const refuse = (pid?: string) =>
    new Error(`The data folder ${folder} is in use by process ${pid}. Stop that one first, or choose another folder.`);
  for (let isStale = false; ; isStale = true) {
    const written = `${file}.${process.pid}`;
    try {
      // Creates the lock by linking a complete file, so that nobody can read it while it is empty.
      writeFileSync(written, own);
      linkSync(written, file);
      // Two processes may have removed the same stale lock at the same time. After a pause, the file shows which one
      // has the lock.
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
