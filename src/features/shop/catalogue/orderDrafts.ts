/**
 * Owns the orders that the user has yet to send, one for each shop. They are stored on this device, so that neither
 * leaving the shop nor a reload loses the cart or makes the app forget an order whose response was lost.
 */
import { createAccountList } from '@/foundation/stores/accountList';
import { type Cart, changeQty } from './cart';

interface Wish {
  cart: readonly (readonly [key: string, qty: number])[];
  note: string;
  address: string;
}

interface OrderDraft extends Wish {
  seller: string;
  /** An order that was sent without getting a response. */
  sent?: { oid: string; wish: Wish; at: number };
}

const MOST_DRAFTS = 30;

const drafts = createAccountList('orderDrafts', (draft): draft is OrderDraft =>
  Array.isArray((draft as OrderDraft | null)?.cart),
);

const emptyDraft = (seller: string): OrderDraft => ({ seller, cart: [], note: '', address: '' });
const find = (all: readonly OrderDraft[], seller: string) => all.find((draft) => draft.seller === seller);

export const orderDraft = (seller: string): OrderDraft => find(drafts.get(), seller) ?? emptyDraft(seller);
export const useOrderDraft = (seller: string): OrderDraft | undefined => find(drafts.use(), seller);

export const changeDraft = (seller: string, change: (draft: OrderDraft) => Partial<OrderDraft>): void =>
  drafts.set((all) => {
    const old = find(all, seller) ?? emptyDraft(seller);
    const next = { ...old, ...change(old) };
    const others = all.filter((draft) => draft.seller !== seller);
    const isEmpty = !next.cart.length && !next.note && !next.address && !next.sent;
    return isEmpty ? others : [next, ...others.slice(0, MOST_DRAFTS - 1)];
  });

export const addToCart = (seller: string, key: string, by: number): void =>
  changeDraft(seller, ({ cart }) => ({ cart: [...changeQty(new Map(cart), key, by)] }));

/** Takes out what was ordered. Products added since then stay. */
export const takeFromCart = (seller: string, ordered: Iterable<readonly [string, number]>): void =>
  changeDraft(seller, ({ cart }) => ({
    cart: [...[...ordered].reduce<Cart>((left, [key, qty]) => changeQty(left, key, -qty), new Map(cart))],
  }));
