import { act, cleanup, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { router } from 'expo-router';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { Text } from 'react-native';
import { attachAlertHost } from '@/foundation/alerts';
import { activeUid } from '@/foundation/stores/account';
import en from '@/i18n/en';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../../tests/support/testApp';
import { holdAnswers, person } from '../../../../tests/support/testPeople';
import { loadProducts, type Product } from '../products';
import { CartBar } from './CartBar';
import { cartKey } from './cart';
import { addToCart } from './orderDrafts';
import { shopLook } from './shopLook';

configure({ asyncUtilTimeout: 10_000 });

let products: Product[] = [];

function Shop() {
  const add = (product: Product) => addToCart(product.owner, cartKey(product, []), 1);
  return (
    <>
      {products.map((product) => (
        <Text key={product.id} onPress={() => add(product)}>
          {product.name}
        </Text>
      ))}
      <CartBar owner={products[0]!.owner} look={shopLook('', en, 'en')} products={products} reload={() => {}} />
    </>
  );
}

const press = async (text: string) => {
  // The open order repeats the names of its products below the shop.
  const [found] = await screen.findAllByText(text);
  await act(async () => void fireEvent.click(found!.closest('[role=button]') ?? found!));
};

afterEach(async () => {
  cleanup();
  jest.restoreAllMocks();
  await signOut();
});

const openShop = () => render(<ExpoRoot context={appOf({ shop: Shop })} location="/shop" />);

/** Opens the shop of a new seller as a new customer, with an order that can be sent. */
async function openOrder() {
  const rose = await person('Rose', { withKeys: false });
  const { id, backend } = rose;
  await backend.supabase
    .from('profiles')
    .update({ business: { on: true } })
    .eq('id', id)
    .throwOnError();
  const offered = ['Soap', 'Towel'].map((name) => ({ id: crypto.randomUUID(), name, price: 500 }));
  await backend.supabase.from('products').insert(offered).throwOnError();
  await signIn();
  products = await loadProducts(id);
  openShop();
  await press('Soap');
  await press('View order · 1 item');
  return rose;
}

test('Products added while an order is being sent stay in the cart', async () => {
  const push = jest.spyOn(router, 'push').mockReturnValue();
  await openOrder();
  const release = holdAnswers((address) => address.endsWith('/rpc/order_place'));
  await press('Send order');
  await press('Towel');
  await press('Soap');
  await screen.findAllByText('View order · 3 items');
  release();
  await waitFor(() => expect(push).toHaveBeenCalledWith(expect.stringMatching(/^\/chat\//)));
  await screen.findAllByText('View order · 2 items');
});

test('An order that was placed stays on the screen until its chat opens', async () => {
  const push = jest.spyOn(router, 'push').mockReturnValue();
  await openOrder();
  const isHeld = jest.fn((address: string) => address.includes('/orders?'));
  const release = holdAnswers(isHeld);
  await press('Send order');
  await waitFor(() => expect(isHeld).toHaveReturnedWith(true));
  await act(async () => {});
  screen.getByRole('button', { name: 'Soap −' });
  release();
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Soap −' })).toBeNull());
  expect(push).toHaveBeenCalledWith(expect.stringMatching(/^\/chat\//));
});

test('The order closes with its last product and opens only when asked', async () => {
  await openOrder();
  await press('−');
  await waitFor(() => expect(screen.queryByText('Send order')).toBeNull());
  await press('Towel');
  await screen.findAllByText('View order · 1 item');
  expect(screen.queryByText('Send order')).toBeNull();
});

test('A customer whom the seller has blocked reads the same as in a shop that has closed', async () => {
  const { backend } = await openOrder();
  const texts: unknown[] = [];
  attachAlertHost((...raised) => texts.push(...raised.map(({ message }) => message)));
  await backend.supabase.rpc('block_user', { target: activeUid()! }).throwOnError();
  await press('Send order');
  await waitFor(() => expect(texts).toEqual([en.shopUnavailable]));
});

test('A customer who returns when all products in the cart are sold out can still see what was in it', async () => {
  await openOrder();
  cleanup();
  products = products.map((product) => ({ ...product, sold_out: true }));
  openShop();
  await press('Your order');
  await screen.findByText('Out of stock');
});
