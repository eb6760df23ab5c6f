import { joinedLazily } from '../joined';
import { features } from './features';

/** Short texts that are found by a key made from a category, a choice or a unit, or that one feature shows alone. */
export const SMALL = joinedLazily(features, () => (require('./products') as typeof import('./products')).products);
