import type { PollVote } from '@/messaging/types';

const MOST_OPTIONS = 12;

/** The options after typing into one. Typing into the last field adds an empty one below it. */
export function withOption(fields: readonly string[], index: number, text: string): readonly string[] {
  const next = fields.map((old, place) => (place === index ? text : old));
  const opens = index === fields.length - 1 && !!text.trim() && fields.length < MOST_OPTIONS;
  return opens ? [...next, ''] : next;
}

export const optionsOf = (fields: readonly string[]): string[] =>
  fields.map((text) => text.trim()).filter((text) => text !== '');

export const choiceOf = (votes: readonly PollVote[], userId: string | undefined): readonly number[] =>
  votes.find(({ user_id }) => user_id === userId)?.options ?? [];

/** Tapping a chosen option deselects it. */
export function choiceAfterTap(choice: readonly number[], option: number, multi: boolean): number[] {
  const isChosen = choice.includes(option);
  if (!multi) return isChosen ? [] : [option];
  return isChosen ? choice.filter((one) => one !== option) : [...choice, option].sort((a, b) => a - b);
}
