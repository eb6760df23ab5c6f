/** The benchmarks that run in a browser. */
import chatList from './chatList';
import { benchKeys } from './keys';
import merge from './merge';
import outbox from './outbox';

export * as writer from '../e2e/writer';
export * as talk from './talk';
export const parts = { chatList, keys: benchKeys, merge, outbox };
