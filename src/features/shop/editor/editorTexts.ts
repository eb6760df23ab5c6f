/** Labels of the product editor, which depend on the shop's category. */
import type { Dictionary } from '@/i18n/en';
import type { productTexts } from '@/i18n/screenTables/product';
import { isPropertyShop, isServiceShop } from '../categories';

type Texts = typeof productTexts.en;

export function nameLabel(category: string, t: Dictionary, p: Texts): string {
  if (isServiceShop(category)) return p.svcName;
  switch (category) {
    case 'nightlife':
      return p.itemName;
    case 'food':
      return p.dishName;
    case 'cars':
      return p.carName;
    case 'school':
      return p.courseName;
    case 'transport':
      return p.tripName;
    case 'realestate':
      return p.propName;
    case 'events':
      return p.eventName;
    default:
      return isPropertyShop(category) ? p.listingName : t.productName;
  }
}

export function sectionLabel(category: string, p: Texts): string {
  if (isServiceShop(category)) return p.svcSection;
  return category === 'nightlife' ? p.itemSection : p.dishSection;
}

export function goneLabel(category: string, p: Texts): { title: string; hint: string } {
  switch (category) {
    case 'school':
      return { title: p.courseGone, hint: p.courseGoneHint };
    case 'transport':
      return { title: p.tripGone, hint: p.tripGoneHint };
    case 'realestate':
    case 'cars':
      return { title: p.propGone, hint: p.propGoneHint };
    default:
      return isPropertyShop(category)
        ? { title: p.listingGone, hint: p.listingGoneHint }
        : { title: p.soldOut, hint: p.soldOutHint };
  }
}
