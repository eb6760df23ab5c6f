import { shopLink } from '@/foundation/links/links';
import { shareText } from '@/foundation/ui/share';
import type { Dictionary } from '@/i18n/en';

export const shareShop = (owner: string, name: string, t: Dictionary) =>
  shareText(t.shopShareText(name, shopLink(owner)), t);
