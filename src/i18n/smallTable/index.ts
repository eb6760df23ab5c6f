import { joined } from '../joined';
import { features } from './features';
import { products } from './products';

/** Short texts that are found by a key made from a category, a choice or a unit, or that one feature shows alone. */
export const SMALL = joined(features, products);
