import { act, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { attachAlertHost } from '@/foundation/alerts';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../../tests/support/testApp';
import { person } from '../../../../tests/support/testPeople';
import type { ProductOptionGroup } from '../products';
import { CatalogueScreen } from './CatalogueScreen';
import { addToCart } from './orderDrafts';

configure({ asyncUtilTimeout: 10_000 });
afterEach(signOut);

const press = async (text: string) => {
  const label = await screen.findByText(text);
  await act(async () => void fireEvent.click(label.closest('[role=button]')!));
};

/** Opens a new seller's shop for a new customer, who has its product in the cart. `link` is the id of a linked product. */
async function openShop({ options = [], link }: { options?: ProductOptionGroup[]; link?: string }) {
  const { id: seller, backend } = await person('Rose', { withKeys: false });
  const switchShop = (on: boolean) =>
    backend.supabase.from('profiles').update({ business: { on } }).eq('id', seller).throwOnError();
  await switchShop(true);
  const id = crypto.randomUUID();
  await backend.supabase.from('products').insert({ id, name: 'Soap', price: 500, options }).throwOnError();
  await signIn();
  addToCart(seller, `${id}|`, 1);
  const context = appOf({ shop: () => <CatalogueScreen owner={seller} p={link} /> });
  render(<ExpoRoot context={context} location="/shop" />);
  return { switchShop };
}

test('A customer who orders from a shop that has just been switched off is told so', async () => {
  const { switchShop } = await openShop({});
  await press('View order · 1 item');
  await switchShop(false);
  await press('Send order');
  await screen.findByText('This shop is not available.');
});

test('Choosing an option that the shop has added completes the product in the cart', async () => {
  await openShop({ options: [{ name: 'Size', values: ['M', 'L'] }] });
  await press('Soap');
  await press('M');
  await press('Add to order');
  await press('View order · 1 item');
  await screen.findByText('Send order');
  expect(screen.queryByText('Please choose an option first')).toBeNull();
});

test('A customer who follows a link to a deleted product is told so', async () => {
  const texts: unknown[] = [];
  attachAlertHost((...raised) => texts.push(...raised.map(({ message }) => message)));
  await openShop({ link: crypto.randomUUID() });
  await waitFor(() => expect(texts).toContain('Product: Unavailable'));
});
