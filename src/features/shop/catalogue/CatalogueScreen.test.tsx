import { act, configure, fireEvent, render, screen } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { requestCode, verifyCode } from '@/session/codeSignIn';
import { saveProfile } from '@/session/ownProfile';
import { signOut } from '@/session/signOut';
import { appOf } from '../../../../tests/support/testApp';
import { person } from '../../../../tests/support/testPeople';
import { newPhoneNumber, TEST_CODE } from '../../../../tests/support/testPhone';
import { CatalogueScreen } from './CatalogueScreen';
import { addToCart } from './orderDrafts';

configure({ asyncUtilTimeout: 10_000 });
afterEach(signOut);

test('A customer who orders from a shop that has just been switched off is told so', async () => {
  const { id: seller, backend } = await person('Rose', { withKeys: false });
  const switchShop = (on: boolean) =>
    backend.supabase.from('profiles').update({ business: { on } }).eq('id', seller).throwOnError();
  await switchShop(true);
  const product = crypto.randomUUID();
  await backend.supabase.from('products').insert({ id: product, name: 'Soap', price: 500 }).throwOnError();
  await requestCode(newPhoneNumber());
  await verifyCode(TEST_CODE);
  await saveProfile('Awa');
  addToCart(seller, `${product}|`, 1);

  render(<ExpoRoot context={appOf({ shop: () => <CatalogueScreen owner={seller} /> })} location="/shop" />);
  const press = async (text: string) => {
    const label = await screen.findByText(text);
    await act(async () => void fireEvent.click(label.closest('[role=button]')!));
  };
  await press('View order · 1 item');
  await switchShop(false);
  await press('Send order');
  await screen.findByText('This shop is not available.');
});
