/** Keeps reviews until they are sent, so that leaving the page loses nothing. */
import { createAccountList } from '@/foundation/stores/accountList';

interface ReviewDraft {
  /** Id of the order that entitles the user to the review. */
  order: string;
  /** 0 until chosen. */
  rating: number;
  text: string;
}

const MOST_DRAFTS = 30;

const drafts = createAccountList('reviewDrafts', (draft): draft is ReviewDraft => {
  const { rating, text } = (draft ?? {}) as ReviewDraft;
  return typeof rating === 'number' && typeof text === 'string';
});

const find = (all: readonly ReviewDraft[], order: string) => all.find((draft) => draft.order === order);

export const useReviewDraft = (order: string): ReviewDraft =>
  find(drafts.use(), order) ?? { order, rating: 0, text: '' };

export const keepReviewDraft = (draft: ReviewDraft): void =>
  drafts.set((all) => [draft, ...all.filter(({ order }) => order !== draft.order).slice(0, MOST_DRAFTS - 1)]);

export const dropReviewDraft = (sent: string): void => drafts.set((all) => all.filter(({ order }) => order !== sent));
