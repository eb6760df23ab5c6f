import type { FileWork } from './fileWork';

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
