import { fileWork } from './fileWork';
import type { Answer, Task } from './workerTasks';

addEventListener('message', async ({ data: { id, name, args } }: MessageEvent<Task>) => {
  let answer: Answer;
  try {
    answer = { id, result: await (fileWork[name] as (...args: unknown[]) => unknown)(...args) };
  } catch (error) {
    answer = { id, error };
  }
  postMessage(answer);
});

// Tells the page that this script has loaded. No task has this id.
postMessage({ id: 0 } satisfies Answer);
