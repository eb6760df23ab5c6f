import { person as anyPerson, type Person } from '../../../tests/support/testPeople';
import { network, until } from '../../../tests/support/testPhone';
import type { ProductForm } from './saveProduct';

// Each simulated phone loads the app again, which expo-router does not support.
jest.mock('expo-router', () => ({ router: {} }));

const more = () => ({
  business: require('./business') as typeof import('./business'),
  files: (require('@/platform/files') as typeof import('@/platform/files')).files,
  images: (require('@/platform/imageTools') as typeof import('@/platform/imageTools')).imageTools,
  ordering: require('./catalogue/ordering') as typeof import('./catalogue/ordering'),
  outbox: require('@/messaging/outbox/outbox') as typeof import('@/messaging/outbox/outbox'),
  products: require('./products') as typeof import('./products'),
  saving: require('./saveProduct') as typeof import('./saveProduct'),
  rows: require('./productRows') as typeof import('./productRows'),
});
type Seller = Person<ReturnType<typeof more>>;

async function seller(): Promise<Seller> {
  const rose = await anyPerson('Rose', { more });
  // Converting images needs a real browser.
  rose.images.toJpeg = async (uri) => ({ uri, width: 1, height: 1 });
  await rose.business.editBusiness(rose.id, { on: true, name: 'Kitchen', category: 'food' });
  return rose;
}

async function photo({ files }: Seller, name: string) {
  const uri = files.join(files.documentFolder, name);
  await files.writeBytes(uri, new Uint8Array([1, 2, 3]));
  return { pick: { uri } };
}

const form = (fields: Partial<ProductForm>): ProductForm => ({
  id: crypto.randomUUID(),
  name: 'Ndolé',
  description: '',
  price: 3500,
  hidden: false,
  slots: [],
  old: null,
  priceUnit: null,
  location: '',
  section: '',
  duration: null,
  options: [],
  attrs: {},
  soldOut: false,
  ...fields,
});

/** A refusal fails at once, whereas the app retries reads without a response for seconds. */
const refusal = Response.json({ message: 'not now' }, { status: 400 });

/** Returns those of the paths that exist in storage. */
async function kept({ backend }: Seller, ...paths: string[]) {
  const { data } = await backend.supabase.storage.from('avatars').createSignedUrls(paths, 60);
  return data!.filter(({ error }) => !error).map(({ path }) => path);
}

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation();
});

test('Each screen changes only its part of the shop profile, and never overwrites a profile that it could not load', async () => {
  const { business, id } = await seller();
  await Promise.all([
    business.editBusiness(id, { city: ' Douala ', description: 'x'.repeat(350) }),
    business.editBusiness(id, { auto: { greet: { on: true, text: 'Hello' } }, quiet: true }),
    business.editBusiness(id, { name: '' }),
  ]);
  const kept = {
    on: true,
    category: 'food',
    city: 'Douala',
    quiet: true,
    auto: { greet: { on: true, text: 'Hello' } },
  };
  expect(await business.readBusiness(id)).toMatchObject({ ...kept, description: 'x'.repeat(300) });
  expect(await business.readBusiness(id)).not.toHaveProperty('name');

  network.disturb((address) => (address.includes('business_info') ? 'unsent' : undefined));
  await expect(business.editBusiness(id, { city: 'Limbe' })).rejects.toThrow();
  network.disturb();
  expect(await business.readBusiness(id)).toMatchObject(kept);
  await expect(business.editBusiness(crypto.randomUUID(), { on: true })).rejects.toThrow('not stored');
});

test('A product whose save response got lost exists once and keeps its photos', async () => {
  const rose = await seller();
  const { saveProduct } = rose.saving;
  const draft = form({ slots: [await photo(rose, 'a'), await photo(rose, 'b')] });
  // The product arrives, but the response is lost and so is the check afterwards.
  let isSent = false;
  network.disturb((address) => {
    if (!address.includes('/products')) return undefined;
    const fate = isSent ? refusal : 'unanswered';
    isSent = true;
    return fate;
  });
  await expect(saveProduct(rose.id, draft)).rejects.toThrow();
  network.disturb();
  await saveProduct(rose.id, { ...draft, name: 'Ndolé with plantain' });
  const [stored, ...others] = await rose.products.loadProducts(rose.id);
  expect(others).toEqual([]);
  expect(stored).toMatchObject({ id: draft.id, name: 'Ndolé with plantain' });
  expect(stored!.photos).toHaveLength(2);
  expect(await kept(rose, ...stored!.photos)).toEqual(stored!.photos);

  // Photos that the seller removes are deleted. A refused change deletes only its own new photos.
  const [first, second] = stored!.photos as [string, string];
  const change = form({ id: stored!.id, old: stored, slots: [{ path: second }, await photo(rose, 'c')] });
  await expect(saveProduct(rose.id, { ...change, name: 'x'.repeat(90) })).rejects.toThrow();
  expect(await kept(rose, first, second)).toEqual([first, second]);
  await saveProduct(rose.id, change);
  const changed = (await rose.products.getProduct(stored!.id))!;
  expect(changed.photo_path).toBe(second);
  await until(async () => (await kept(rose, first, ...changed.photos)).join() === changed.photos.join());

  await rose.rows.deleteProduct(changed);
  await expect(saveProduct(rose.id, { ...change, old: changed, slots: [] })).rejects.toThrow('not stored');
});

test('Shops work with a backend that lacks the newer columns', async () => {
  const rose = await seller();
  const old = ['section', 'duration', 'photos', 'price_unit', 'location'];
  const asked: string[] = [];
  network.disturb((address) => {
    if (!address.includes('/products')) return undefined;
    const missing = old.find((column) => new URL(address).search.includes(column));
    asked.push(missing ?? 'ok');
    return missing
      ? Response.json({ code: '42703', message: `column products.${missing} does not exist` }, { status: 400 })
      : Response.json([{ id: '1', name: 'Rice', photo_path: 'b/1' }]);
  });
  const [rice] = await rose.products.loadProducts(rose.id);
  expect(rice).toMatchObject({ name: 'Rice', photos: [], options: [], section: null });
  await rose.products.loadProducts(rose.id);
  expect(asked).toEqual(['section', 'photos', 'ok', 'ok']);
});

test('An order whose response got lost is placed once and appears in the chat', async () => {
  const rose = await seller();
  const ali = await anyPerson('Ali', { more });
  await ali.outbox.startOutbox();
  const draft = form({});
  await rose.saving.saveProduct(rose.id, draft);
  const [product] = await ali.products.loadProducts(rose.id);
  const lines = [{ key: `${product!.id}|`, product: { ...product!, price: 1 }, choices: '', qty: 2 }];
  const unanswered = new Map();
  const order = () => ali.ordering.sendOrder(ali.id, rose.id, lines, { note: ' Now ', address: '' }, unanswered);
  // The response is lost and so is the check afterwards. The product then sells out, but the order is valid.
  network.disturb((address) =>
    address.includes('order_place') ? 'unanswered' : address.includes('/orders') ? refusal : undefined,
  );
  await expect(order()).rejects.toThrow();
  network.disturb();
  await rose.rows.changeProduct({ id: draft.id, sold_out: true });
  expect(await order()).toMatch(/^\/chat\//);
  await expect(order()).rejects.toThrow('not for sale');
  await rose.rows.changeProduct({ id: draft.id, sold_out: false });

  // After a successful response, the same cart creates a new order.
  network.disturb((address) => (address.includes('order_place') ? 'unanswered' : undefined));
  expect(await order()).toMatch(/^\/chat\//);

  // A placed order counts as sent, even if loading it fails afterwards.
  network.disturb((address) => (address.includes('/orders') ? refusal : undefined));
  lines[0]!.qty = 3;
  const place = await order();
  expect(place).toMatch(/^\/order\//);
  network.disturb();
  const { data } = await rose.backend.supabase.from('orders').select('id, total, note').order('total');
  expect(data).toEqual([
    { id: expect.anything(), total: 7000, note: 'Now' },
    { id: expect.anything(), total: 7000, note: 'Now' },
    { id: place.split('/')[2], total: 10_500, note: 'Now' },
  ]);
});
