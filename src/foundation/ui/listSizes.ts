/**
 * How `FlashList` measures in the browser; metro.config.js puts this file in the place of its own one. While another
 * screen covers a list, everything in it measures 0, and the list would lay out its rows anew and forget its scroll
 * position. So it keeps the last sizes.
 */
import * as measured from '@shopify/flash-list/dist/recyclerview/utils/measureLayout';

export {
  areDimensionsEqual,
  areDimensionsNotEqual,
  roundOffPixel,
} from '@shopify/flash-list/dist/recyclerview/utils/measureLayout';

type Size = ReturnType<typeof measured.measureParentSize>;

const lastSizes = new WeakMap<object, Size>();
const isCovered = (view: object) => !(view as Element).getClientRects().length;

function keepSize(view: object, measure: () => Size): Size {
  const last = lastSizes.get(view);
  if (last && isCovered(view)) return last;
  const size = measure();
  lastSizes.set(view, size);
  return size;
}

export const measureParentSize: typeof measured.measureParentSize = (view) =>
  keepSize(view, () => measured.measureParentSize(view));

export const measureFirstChildLayout: typeof measured.measureFirstChildLayout = (child, parent) =>
  keepSize(child, () => measured.measureFirstChildLayout(child, parent));

export const measureItemLayout: typeof measured.measureItemLayout = (item, last) =>
  last && isCovered(item) ? last : measured.measureItemLayout(item, last);
