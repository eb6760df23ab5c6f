import { fromBase64, toBase64, utf8 } from '@/foundation/text/bytes';
import { crypt } from '@/platform/crypto';
import { fileWork } from './fileWork';
import { liveWriter } from './liveWriter.web';
import type { FileWork, NativeModule } from './operations';
import { videoWork } from './videoWork.web';
import type { Answer, Task } from './workerTasks';

export type * from './operations';

interface Waiting extends Task {
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

const waiting = new Map<number, Waiting>();
let taskCount = 0;
/** Mobile networks lose requests without an error, here the one for the worker's script. */
const MAX_START_MS = 10_000;
/** Null when this browser can't run the worker. The page then does the work itself, piece by piece. */
let worker: Worker | null | undefined;

const doHere = ({ name, args, resolve, reject }: Waiting) =>
  (fileWork[name] as (...args: unknown[]) => Promise<unknown>)(...args).then(resolve, reject);

function startWorker(): Worker | null {
  if (typeof Worker === 'undefined') return null;
  const started = new Worker(new URL('./worker', window.location.href));
  // Errors of the operations themselves arrive as answers.
  const fail = () => {
    clearTimeout(starting);
    started.terminate();
    worker = null;
    const tasks = [...waiting.values()];
    waiting.clear();
    tasks.forEach(doHere);
  };
  const starting = setTimeout(fail, MAX_START_MS);
  started.onerror = fail;
  started.onmessage = ({ data: { id, result, error } }: MessageEvent<Answer>) => {
    clearTimeout(starting);
    const task = waiting.get(id);
    waiting.delete(id);
    if (error === undefined) task?.resolve(result);
    else task?.reject(error);
  };
  return started;
}

function run<R>(name: keyof FileWork, ...args: unknown[]): Promise<R> {
  return new Promise<unknown>((resolve, reject) => {
    if (worker === undefined) worker = startWorker();
    const task: Waiting = { id: ++taskCount, name, args, resolve, reject };
    if (!worker) return doHere(task);
    waiting.set(task.id, task);
    worker.postMessage({ id: task.id, name, args } satisfies Task);
  }) as Promise<R>;
}

/** The browser supports operations on files, videos and keys, and live locations. All others are missing. */
export const nativeModule: NativeModule = {
  encryptFile: (source, destination, key) => run('encryptFile', source, destination, key),
  decryptFile: (source, destination, key) => run('decryptFile', source, destination, key),
  splitFile: (source, folder, partBytes) => run('splitFile', source, folder, partBytes),
  joinFiles: (parts, destination) => run('joinFiles', parts, destination),
  // Browsers derive keys outside the page's thread by themselves.
  async pbkdf2(password, salt, rounds) {
    return toBase64(await crypt.pbkdf2(utf8(password), fromBase64(salt), rounds, 32));
  },
  ...videoWork,
  ...liveWriter,
};
