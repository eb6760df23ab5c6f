/** Keeps what was changed in the product editor until it is saved, so that leaving the page loses nothing. */
import { createAccountList } from '@/foundation/stores/accountList';
import { newId } from '@/foundation/text/ids';
import type { Product } from '../products';
import { type Draft, draftOf } from './productForm';

interface ProductDraft {
  /** Id of the product. A new one has it before it is saved, so that a retry creates no second product. */
  id: string;
  isNew: boolean;
  /** Only the changed fields: another device may change the others meanwhile. */
  changes: Partial<Draft>;
}

const MOST_DRAFTS = 30;

/** A browser forgets picked photos when the page closes. */
const withoutLostPhotos = ({ changes, ...draft }: ProductDraft): ProductDraft => {
  const slots = changes.slots?.filter((slot) => 'path' in slot || !slot.pick.uri.startsWith('blob:'));
  return { ...draft, changes: slots ? { ...changes, slots } : changes };
};

const drafts = createAccountList(
  'productDrafts',
  (draft): draft is ProductDraft => typeof (draft as ProductDraft | null)?.changes === 'object',
  (all) => all.map(withoutLostPhotos),
);

/** Id of the new product that the user has begun, or of another one. */
export const newProductId = (): string => drafts.get().find(({ isNew }) => isNew)?.id ?? newId();

/** The form as the user left it. */
export const keptDraft = (id: string, product: Product | null): Draft => ({
  ...draftOf(product),
  ...drafts.get().find((draft) => draft.id === id)?.changes,
});

export function keepDraft(id: string, product: Product | null, draft: Draft): void {
  const stored = draftOf(product);
  const changed = Object.entries(draft).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(stored[name as keyof Draft]),
  );
  dropDraft(id);
  if (!changed.length) return;
  const next = { id, isNew: !product, changes: Object.fromEntries(changed) };
  drafts.set((all) => [next, ...all.slice(0, MOST_DRAFTS - 1)]);
}

export function dropDraft(id: string): void {
  if (drafts.get().some((draft) => draft.id === id)) drafts.set((all) => all.filter((draft) => draft.id !== id));
}
