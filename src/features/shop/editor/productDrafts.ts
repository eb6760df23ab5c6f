/** Keeps what was changed in the product editor until it is saved, so that leaving the page loses nothing. */
import { createAccountList } from '@/foundation/stores/accountList';
import { newId } from '@/foundation/text/ids';
import { getProduct, type Product, productPhotos } from '../products';
import { MAX_PRODUCT_PHOTOS, type PhotoSlot } from '../saveProduct';
import { type Draft, draftOf } from './productForm';

interface ProductDraft {
  /** Id of the product. A new one has it before it is saved, so that a retry creates no second product. */
  id: string;
  isNew: boolean;
  /** Only the changed fields: another device may change the others meanwhile. */
  changes: Partial<Draft>;
  /** Stored photos of the product when it was changed. */
  photos?: readonly string[];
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
export async function newProductId(): Promise<string> {
  const begun = drafts.get().find(({ isNew }) => isNew);
  if (!begun) return newId();
  if (!(await getProduct(begun.id))) return begun.id;
  // It was saved although the response was lost. Under its id, the next product would replace it.
  drafts.set((all) => all.map((draft) => (draft === begun ? { ...draft, isNew: false } : draft)));
  return newId();
}

/** The form as the user left it; undefined if nothing was changed. */
export function keptDraft(id: string, product: Product | null): Draft | undefined {
  const kept = drafts.get().find((draft) => draft.id === id);
  if (!kept) return;
  const { changes, photos } = kept;
  const slots = changes.slots && slotsNow(changes.slots, photos ?? [], product ? productPhotos(product) : []);
  return { ...draftOf(product), ...changes, ...(slots && { slots }) };
}

/** Leaves out photos that another device has deleted since, and adds its new ones. */
function slotsNow(slots: readonly PhotoSlot[], before: readonly string[], now: readonly string[]): PhotoSlot[] {
  const left = slots.filter((slot) => 'pick' in slot || now.includes(slot.path));
  const added = now.filter((path) => !before.includes(path)).map((path) => ({ path }));
  return [...left, ...added].slice(0, MAX_PRODUCT_PHOTOS);
}

export function keepDraft(id: string, product: Product | null, draft: Draft): void {
  const stored = draftOf(product);
  const changed = Object.entries(draft).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(stored[name as keyof Draft]),
  );
  dropDraft(id);
  if (!changed.length) return;
  const photos = product ? productPhotos(product) : [];
  const next = { id, isNew: !product, changes: Object.fromEntries(changed), photos };
  drafts.set((all) => [next, ...all.slice(0, MOST_DRAFTS - 1)]);
}

export function dropDraft(id: string): void {
  if (drafts.get().some((draft) => draft.id === id)) drafts.set((all) => all.filter((draft) => draft.id !== id));
}
