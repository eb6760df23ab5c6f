/** Fictional shops and channels, so that new users find something. Each says in both languages that it is a sample. */

interface Sample {
  /** The picture of the shop or channel. */
  face: string;
  /**
   * Each entry below ends its name with MARK, so the label stays visible even where only the name
   * is shown.
   */
  name: string;
  /**
   * French first, then " · " and the English, then SHOP or CHANNEL as the closing notice. A new
   * entry has to add that constant itself, since nothing here appends it.
   */
  about: string;
}

/**
 * Plain data with no ids. `face` and `picture` hold short keys, not paths or URLs, and one key can
 * serve twice: 'ndole' is both the face of the first shop and the picture of its first product.
 */
export interface SampleShop extends Sample {
  /**
   * A single lower-case key such as 'food' or 'grocery', not a bilingual text like `about`.
   */
  category: string;
  city: string;
  /**
   * A part of `city`, as Akwa is of Douala, so the two have to be changed together.
   */
  quarter: string;
  /** The automatic reply to a new customer. */
  greeting?: string;
  /**
   * `price` is a bare number without a currency: 12_000 is simply 12000. Products with the same
   * `section` text belong together, so its spelling must match exactly. Shops with few products
   * leave it out.
   */
  products: { name: string; price: number; about: string; picture: string; section?: string }[];
}

/**
 * Texts of posts put the French first and the English after a blank line, unlike the one-line
 * `about`.
 */
export interface SampleChannel extends Sample {
  /** From oldest to newest. */
  posts: { text: string; picture?: string }[];
}

/**
 * Goes after the name and a space, which gives "Mama Ngo (exemple)".
 */
const MARK = '(exemple)';
const SHOP = 'Exemple · Sample. Rien n’est vendu ici. · Nothing is for sale.';
const CHANNEL = 'Exemple · Sample.';

/**
 * The template strings are evaluated when the module loads, so MARK, SHOP and CHANNEL must be
 * declared above the lists. Otherwise the import would throw.
 */
export const shops: SampleShop[] = [
  {
    name: `Mama Ngo ${MARK}`,
    face: 'ndole',
    category: 'food',
    city: 'Douala',
    quarter: 'Akwa',
    about: `Cuisine du pays, à midi et le soir. · Home cooking, noon and night. ${SHOP}`,
    greeting:
      'Bonjour et bienvenue ! Ceci est une boutique d’exemple : essayez une commande, rien ne sera livré.\n\n' +
      'Hello and welcome! This is a sample shop: try an order, nothing will be delivered.',
    products: [
      {
        name: 'Ndolé',
        price: 3500,
        picture: 'ndole',
        section: 'Plats · Meals',
        about: 'Aux crevettes, avec des plantains mûrs. · With prawns and ripe plantains.',
      },
      {
        name: 'Beignets haricots',
        price: 500,
        picture: 'beignets',
        section: 'Plats · Meals',
        about: 'Six beignets et un bol de haricots rouges. · Six puff-puffs and a bowl of red beans.',
      },
      {
        name: 'Foléré',
        price: 300,
        picture: 'bissap',
        section: 'Boissons · Drinks',
        about: 'Jus d’hibiscus bien frais. · Ice-cold hibiscus juice.',
      },
    ],
  },
  {
    name: `Kaba & Pagne ${MARK}`,
    face: 'kaba',
    category: 'fashion',
    city: 'Yaoundé',
    quarter: 'Bastos',
    about: `Des pagnes et ce qu’on en fait. · Wax prints, and what is made of them. ${SHOP}`,
    products: [
      {
        name: 'Pagne, 6 yards',
        price: 12_000,
        picture: 'pagnes',
        about: 'Quatre motifs, pur coton. · Four patterns, pure cotton.',
      },
      {
        name: 'Robe kaba · Kaba dress',
        price: 18_500,
        picture: 'kaba',
        about: 'Cousue sur mesure en trois jours. · Made to measure in three days.',
      },
      {
        name: 'Panier en raphia · Raffia basket',
        price: 6000,
        picture: 'basket',
        about: 'Tressé à la main. · Woven by hand.',
      },
    ],
  },
  {
    name: `Marché vert ${MARK}`,
    face: 'pineapple',
    category: 'grocery',
    city: 'Bafoussam',
    quarter: 'Marché A',
    about: `Fruits et vivres frais de l’Ouest. · Fresh food from the West. ${SHOP}`,
    products: [
      {
        name: 'Régime de plantains · Plantains',
        price: 4000,
        picture: 'plantains',
        about: 'Mûrs ou verts, au choix. · Ripe or green, as you like.',
      },
      {
        name: 'Avocats · Avocados',
        price: 1000,
        picture: 'avocados',
        about: 'Le tas de cinq. · A heap of five.',
      },
      {
        name: 'Ananas · Pineapple',
        price: 700,
        picture: 'pineapple',
        about: 'Très sucré. · Very sweet.',
      },
    ],
  },
];

/**
 * New posts go at the end of `posts`. The Douala posts read like real news, so each carries its
 * own "(Exemple)" and "(Sample)". In the cooking channel, the opening post says it for the recipes
 * that follow.
 */
export const channels: SampleChannel[] = [
  {
    name: `Cuisine ${MARK}`,
    face: 'pot',
    about: `Une recette par semaine. · One recipe a week. ${CHANNEL}`,
    posts: [
      {
        text: 'Bienvenue ! Cette chaîne est un exemple.\n\nWelcome! This channel is a sample.',
      },
      {
        picture: 'ndole',
        text:
          'Le secret du ndolé : laver les feuilles trois fois, puis les cuire sans couvercle.\n\n' +
          'The secret of ndolé: wash the leaves three times, then cook them without a lid.',
      },
      {
        picture: 'bissap',
        text:
          'Foléré : une poignée de fleurs, un litre d’eau chaude, du gingembre. Une nuit au frais.\n\n' +
          'Foléré: a handful of flowers, a litre of hot water, some ginger. One night in the cold.',
      },
    ],
  },
  {
    name: `Douala ${MARK}`,
    face: 'coast',
    about: `La ville au jour le jour. · The city, day by day. ${CHANNEL}`,
    posts: [
      {
        picture: 'coast',
        text:
          'Le mont Cameroun s’est montré ce soir. Qui l’a vu ? (Exemple)\n\n' +
          'Mount Cameroon showed itself tonight. Who saw it? (Sample)',
      },
      {
        text:
          'Samedi, marché des couturières à Akwa, dès 9 heures. (Exemple)\n\n' +
          'On Saturday, the dressmakers’ market in Akwa, from 9 o’clock. (Sample)',
      },
    ],
  },
];
