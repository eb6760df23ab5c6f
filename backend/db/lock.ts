import { readFileSync, rmSync, writeFileSync } from 'node:fs';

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
export function lockFolder(folder: string): () => void {
  const file = `${folder}.lock`;
  const own = `${process.pid} ${began(process.pid) ?? ''}`;
  for (let tries = 0; ; tries++) {
    try {
      writeFileSync(file, own, { flag: 'wx' });
      return () => rmSync(file, { force: true });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST' || tries > 2) throw error;
    }
    const [pid, start] = readFileSync(file, 'utf8').split(' ');
    const held = Number(pid) > 0 && alive(Number(pid)) && (began(Number(pid)) ?? '') === (start ?? '');
    if (held) {
      throw new Error(
        `The data folder ${folder} is in use by process ${pid}. Stop that one first, or choose another folder.`,
      );
    }
    rmSync(file, { force: true });
  }
}
