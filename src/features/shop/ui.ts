export { CatalogueScreen } from './catalogue/CatalogueScreen';
export { ProductEditorScreen } from './editor/ProductEditorScreen';
export { OrderBubble } from './order/OrderBubble';
export { OrderScreen } from './order/OrderScreen';
export { ProductPhoto } from './ProductPhoto';
export { BusinessCard } from './profile/BusinessCard';
export { ShopProfileScreen } from './profile/ShopProfileScreen';
export { ShopLink } from './ShopLink';
