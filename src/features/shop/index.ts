import { lazyViews } from '@/foundation/ui/lazyViews';

export const shopView = lazyViews(() => import('./ui'));
export { type BusinessInfo, type BusinessProfile, businessInfo, editBusiness, readBusiness } from './business';
export {
  BUSINESS_CATEGORIES,
  type Category,
  categoryLabel,
  isBookingShop,
  isFoodShop,
  isPropertyShop,
  isServiceShop,
} from './categories';
export {
  bpsLabel,
  DURATIONS,
  durationLabel,
  PRICE_UNITS,
  type PriceUnit,
  placeLine,
  priceLabel,
  unitWord,
} from './labels';
export { type AutoReplyConfig, minuteOfDay, openState, openText, type ShopOpenState } from './openingHours';
export { changeProduct, deleteProduct } from './productRows';
export { getProduct, loadProducts, type Product, productPhotos } from './products';
export {
  myPlan,
  myShopStats,
  type PlanName,
  type PlanTerm,
  planSubscribe,
  type SellerPlan,
  type ShopStats,
} from './sellerPlan';
export { type ShopListing, type ShopProfile, shopProfile, shopsList } from './shops';
