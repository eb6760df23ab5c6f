import type { IconName } from '@/foundation/iconPaths';
import type { Path } from '@/foundation/links/path';

/** One quick action. The route and the icon are the same in every language. */
type DeskAction = [title: string, hint: string, route: Path, icon: IconName];

const en = {
  hello: 'Welcome back',
  sub: 'Here is what is happening in your shop today.',
  open: 'Orders to handle',
  sales: 'Sales, last 30 days',
  delivered: 'Delivered, last 30 days',
  products: 'Products listed',
  unread: 'Unread chats',
  pro: 'Pro plan',
  recent: 'Recent orders',
  all: 'All orders',
  noOrders: 'No orders yet. When someone orders from your catalogue, it appears here.',
  quick: 'Quick actions',
  setup: 'Open your business profile',
  setupBody: 'Switch on your business tools to get a shop page, a catalogue and order tracking.',
  soon: 'Coming to the computer version',
  soonList: ['Shared inbox for your team', 'Announcements to your customers'],
  items: (count: number) => (count === 1 ? '1 item' : `${count} items`),
  status: {
    placed: 'New',
    accepted: 'Accepted',
    declined: 'Declined',
    paid: 'Paid',
    shipped: 'Shipped',
    delivered: 'Delivered',
    cancelled: 'Cancelled',
  },
  actions: [
    ['Products', 'Edit many at once, prices, show or hide', '/desk-products', 'store'],
    ['Orders', 'Orders, customers, search and export', '/desk-orders', 'file'],
    ['Sales', 'Sales per day, best-selling products', '/desk-sales', 'wallet'],
    ['Quick replies', 'Shortcuts for common answers', '/business/replies', 'chat'],
    ['Auto-reply', 'Greeting and away message', '/business/auto', 'clock'],
    ['Shop profile', 'Name, hours, address', '/business', 'me'],
    ['Plans', 'Free, Pro, Enterprise', '/business/plans', 'star'],
  ] as DeskAction[],
};

const fr: typeof en = {
  hello: 'Bon retour',
  sub: "Voici ce qui se passe aujourd'hui dans votre boutique.",
  open: 'Commandes à traiter',
  sales: 'Ventes, 30 derniers jours',
  delivered: 'Livrées, 30 derniers jours',
  products: 'Produits en ligne',
  unread: 'Discussions non lues',
  pro: 'Offre Pro',
  recent: 'Commandes récentes',
  all: 'Toutes les commandes',
  noOrders: "Pas encore de commande. Quand quelqu'un commande dans votre catalogue, elle apparaît ici.",
  quick: 'Actions rapides',
  setup: 'Ouvrir votre profil professionnel',
  setupBody: 'Activez vos outils pro pour avoir une page boutique, un catalogue et le suivi des commandes.',
  soon: 'Bientôt sur la version ordinateur',
  soonList: ['Boîte de réception partagée pour votre équipe', 'Annonces à vos clients'],
  items: (count: number) => (count < 2 ? `${count} article` : `${count} articles`),
  status: {
    placed: 'Nouvelle',
    accepted: 'Acceptée',
    declined: 'Refusée',
    paid: 'Payée',
    shipped: 'Expédiée',
    delivered: 'Livrée',
    cancelled: 'Annulée',
  },
  actions: [
    ['Produits', 'Modifier en masse, prix, afficher ou masquer', '/desk-products', 'store'],
    ['Commandes', 'Commandes, clients, recherche et export', '/desk-orders', 'file'],
    ['Ventes', 'Ventes par jour, produits les plus vendus', '/desk-sales', 'wallet'],
    ['Réponses rapides', 'Raccourcis pour les réponses courantes', '/business/replies', 'chat'],
    ['Réponse automatique', "Accueil et message d'absence", '/business/auto', 'clock'],
    ['Profil boutique', 'Nom, horaires, adresse', '/business', 'me'],
    ['Offres', 'Gratuit, Pro, Entreprise', '/business/plans', 'star'],
  ],
};

export const deskTexts = { en, fr };
