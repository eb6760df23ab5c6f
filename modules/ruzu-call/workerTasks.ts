import type { FileWork } from './operations';

export interface Task {
  id: number;
  name: keyof FileWork;
  args: unknown[];
}

export interface Answer {
  id: number;
  result?: unknown;
  error?: unknown;
}
