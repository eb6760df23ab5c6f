/** Opens a shop through the app's own services. Runs in the seller's browser. */
import { editBusiness } from '@/features/shop/business';
import { type ProductForm, saveProduct } from '@/features/shop/saveProduct';
import { planSubscribe } from '@/features/shop/sellerPlan';
import { saveWallet } from '@/features/wallet/account';
import { newId } from '@/foundation/text/ids';
import { secureItems } from '@/platform/secureItems';
import { startSession } from '@/session/startUp';

export interface Offer extends Partial<Omit<ProductForm, 'slots'>> {
  name: string;
  /** Pictures to draw as product photos: an emoji and the two colours of its background. */
  pictures?: [what: string, from: string, to: string][];
}

/** Draws a product photo, so that the test data contains nobody's real photos. */
export async function draw([what, from, to]: [string, string, string]) {
  const side = 900;
  const canvas = new OffscreenCanvas(side, side);
  const pen = canvas.getContext('2d')!;
  const ground = pen.createRadialGradient(side * 0.4, side * 0.3, 60, side / 2, side / 2, side * 0.8);
  ground.addColorStop(0, from);
  ground.addColorStop(1, to);
  pen.fillStyle = ground;
  pen.fillRect(0, 0, side, side);
  pen.fillStyle = 'rgba(255,255,255,0.16)';
  pen.fillRect(0, side * 0.74, side, side);
  pen.fillStyle = '#000000';
  pen.shadowColor = 'rgba(20,10,0,0.35)';
  pen.shadowBlur = 60;
  pen.shadowOffsetY = 40;
  pen.font = '500px sans-serif';
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  pen.fillText(what, side / 2, side / 2);
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
  return { pick: { uri: URL.createObjectURL(blob), width: side, height: side } };
}

async function start(): Promise<void> {
  await secureItems.open();
  startSession();
}

/** `phone` includes the country code. */
export async function openWallet(uid: string, phone: string): Promise<void> {
  await start();
  await saveWallet(uid, { momo_phone: phone, momo_network: 'mtn' });
}

export async function openShop(
  uid: string,
  profile: Parameters<typeof editBusiness>[0],
  offers: readonly Offer[],
): Promise<string[]> {
  await start();
  await editBusiness({ on: true, listed: true, ...profile });
  // The free plan allows 20 products.
  if (offers.length > 20) await planSubscribe('monthly');
  const ids: string[] = [];
  for (const { pictures = [], ...offer } of offers) {
    const id = newId();
    await saveProduct(uid, {
      id,
      description: '',
      price: null,
      hidden: false,
      slots: await Promise.all(pictures.map(draw)),
      old: null,
      priceUnit: null,
      location: '',
      section: '',
      duration: null,
      options: [],
      attrs: {},
      soldOut: false,
      ...offer,
    });
    ids.push(id);
  }
  return ids;
}
