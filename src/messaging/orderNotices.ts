/** The notices about orders and disputes that the backend writes as texts. */

const order = (lead: string, states: string) => `(${lead} #[0-9A-F]{6} (?:${states}))`;
const ENGLISH = order('Order', 'placed|accepted|declined|paid|packed|is on its way|delivered|cancelled');
const FRENCH = order('Commande', 'passée|acceptée|refusée|payée|emballée|en route|livrée|annulée');

/** In English and in French. Word for word: in any others, the backend could say something in the sender's name. */
export const ORDER_NOTICE = new RegExp(`^${ENGLISH} · ${FRENCH}$`);

/** Notices about a protected payment under dispute. */
export const DISPUTE_NOTICES = new Map<string, 'escrowDisputed' | 'escrowReleased' | 'escrowRefunding'>([
  ['escrow|disputed', 'escrowDisputed'],
  ['escrow|releasing', 'escrowReleased'],
  ['escrow|refunding', 'escrowRefunding'],
]);
