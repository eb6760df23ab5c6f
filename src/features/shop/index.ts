import { lazyViews } from '@/foundation/ui/lazyViews';

export const shopView = lazyViews(() => import('./ui'));
export { type BusinessProfile, editBusiness, readBusiness } from './business';
export {
  BUSINESS_CATEGORIES,
  categoryLabel,
} from './categories';
export {
  bpsLabel,
  placeLine,
} from './labels';
export { type AutoReplyConfig, minuteOfDay } from './openingHours';
export {
  countOrders,
  isOrderPaid,
  ORDER_FIELDS,
  type Order,
  type OrderStatus,
  type OrderTask,
  orderedItems,
  useOrderNews,
} from './order/orders';
export { changeProduct, deleteProduct, isProductGone } from './productRows';
export { countProducts, loadProducts, type Product } from './products';
export {
  myPlan,
  myShopStats,
  type PlanName,
  type PlanTerm,
  planSubscribe,
  type SellerPlan,
  type ShopStats,
} from './sellerPlan';
export { SHOPS_AT_A_TIME, type ShopListing, shopsList } from './shops';
