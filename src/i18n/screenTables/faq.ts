import { frenchTexts } from '../frenchSpaces';
import { extraTexts } from '../smallText';
import type { FaqItem } from '../types';

const en: FaqItem[] = [
  {
    q: 'How do I pay a shop?',
    a: 'Open the shop in Discover → Shops, order what you want and pay with Mobile Money. When you are in front of the seller, use Wallet → Scan to pay and scan the QR code of the shop.',
  },
  {
    q: 'What is a protected payment?',
    a: 'The money is held until you confirm that you received what you bought. Choose it in Wallet → Protected payment. You can read the rules in Me → About and legal → Legal.',
  },
  {
    q: "My payment is still in progress, or it failed. What's next?",
    a: 'Mobile Money can take a few minutes. Wallet → History shows where your payment stands. If the money left your account and the payment is still in progress, write to us with the amount and the time.',
  },
  {
    q: 'How do I open my own shop?',
    a: 'In Me → Business tools, write the name of your shop, add your products and turn on the business profile. Your shop then stands at the top of Me, where you can also share its link.',
  },
  {
    q: 'I have a new phone. How do I keep my account?',
    a: 'On your old phone, open Me → Move to a new phone. Your chats and settings come along.',
  },
  {
    q: 'Who can see my photo, or when I was last online?',
    a: 'You decide. Choose who can see them in Me → Privacy.',
  },
  {
    q: 'How do I delete my account?',
    a: 'Open Me → About and legal → Delete my account.',
  },
];

const fr: FaqItem[] = [
  {
    q: 'Comment payer une boutique ?',
    a: 'Ouvrez la boutique dans Découvrir → Boutiques, commandez ce que vous voulez et payez par Mobile Money. Si vous êtes devant le vendeur, utilisez Portefeuille → Scanner pour payer et scannez le code QR de la boutique.',
  },
  {
    q: "Qu'est-ce qu'un paiement protégé ?",
    a: "L'argent est mis de côté jusqu'à ce que vous confirmiez avoir reçu votre achat. Choisissez-le dans Portefeuille → Paiement protégé. Vous pouvez lire les règles dans Moi → À propos et infos légales → Infos légales.",
  },
  {
    q: 'Mon paiement est encore en cours, ou il a échoué. Que faire ?',
    a: "Mobile Money peut prendre quelques minutes. Portefeuille → Historique montre où en est votre paiement. Si l'argent a quitté votre compte et que le paiement est encore en cours, écrivez-nous avec le montant et l'heure.",
  },
  {
    q: 'Comment ouvrir ma propre boutique ?',
    a: 'Dans Moi → Outils pro, écrivez le nom de votre boutique, ajoutez vos produits et activez le profil professionnel. Votre boutique apparaît alors en haut de Moi, où vous pouvez aussi partager son lien.',
  },
  {
    q: "J'ai un nouveau téléphone. Comment garder mon compte ?",
    a: 'Sur votre ancien téléphone, ouvrez Moi → Changer de téléphone. Vos discussions et vos paramètres vous suivent.',
  },
  {
    q: 'Qui peut voir ma photo, ou ma dernière connexion ?',
    a: "C'est vous qui décidez. Choisissez qui peut les voir dans Moi → Confidentialité.",
  },
  {
    q: 'Comment supprimer mon compte ?',
    a: 'Ouvrez Moi → À propos et infos légales → Supprimer mon compte.',
  },
];

export const FAQ = { en, fr };

/** The questions of the help screen; in a language that lacks one, that question or answer is English. */
export function faqFor(lang: string): FaqItem[] {
  if (lang === 'fr') return fr.map(frenchTexts);
  const texts = extraTexts(lang, 'faq');
  return en.map((item, i) => ({ q: texts[`q${i}`] ?? item.q, a: texts[`a${i}`] ?? item.a }));
}
