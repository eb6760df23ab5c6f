/** Detects English and French texts that ask someone to pay outside the app. */

const PHRASES = [
  /\bmtn\b/,
  /\bmomo\b/,
  /\bmobile ?money\b/,
  /\borange ?money\b/,
  /\b(?:par|via|by|avec|with|sur)\s+(?:o\.?m\.?)(?![\w.])/,
  /\b(?:om|o\.m\.)\s+(?:number|numero|account|compte|money|transfer|transfert|payment|paiement)\b/,
  /\bnumero\s+(?:om|wave)\b/,
  /\b(?:send|envoie|envoyez|envoyer|pay|paye|payez|payer|transfer|transfert|verse|versez)\b.{0,25}\bom\b/,
  /\b(?:par|via|on|by|with|avec|sur)\s+wave\b/,
  /\bwave\b.{0,20}\b(?:money|transfer|transfert|envoi|send|pay|paye|payer|numero|number|compte|account|argent)\b/,
  /\b(?:money|transfer|transfert|envoi|send|pay|paye|payer|numero|number|compte|account|argent)\b.{0,20}\bwave\b/,
  /\bwestern ?union\b/,
  /\bmoney ?gram\b/,
  /\bpaypal\b/,
  /\biban\b/,
  /\bbank (?:account|transfer|details)\b/,
  /\bcompte bancaire\b/,
  /\bnumero de compte\b/,
  /\bsend (?:me )?(?:the |some |your )?money\b/,
  /\bpay me\b/,
  /\bpay(?:e|ez)?-moi\b/,
  /\benvo(?:ie|yez|yer|yes)\b(?:-moi)?(?: moi)? (?:l'|de l'|un peu d')?argent\b/,
  /\btransfert\b/,
  /\b(?:money|bank|wire) transfer\b/,
  /\btransfer\b.{0,20}\b(?:money|funds|argent)\b/,
  /\b(?:payer|payez|paie|verser|versez|envoyer|envoyez|envoie|faire|une|mon|ton|votre|sans|pas d'?)\s+(?:une\s+)?avance\b/,
  /\badvance (?:payment|fee|deposit)\b/,
  /\bacompte\b/,
  /\bpay(?:ing)? outside\b/,
  /\boutside (?:of )?(?:the )?(?:app|ruzuvavi)\b/,
  /\boff[- ](?:the )?app\b/,
  /\b(?:hors|en dehors) (?:de |d')?(?:l')?(?:app|application|ruzuvavi)\b/,
  /\bhors (?:appli|app)\b/,
];

const PHONE_NUMBER = /\+?\d{8,}|\+?\d{2,3}(?:[ .-]\d{2,3}){3,}/;
const PAY_VERB = /\b(?:pay|paye|payez|payer|paie|verse|versez|transfer|depose|deposez)\b/;
const SEND_VERB = /\b(?:send|envoie|envoyez|envoyer)\b/;
const AMOUNT = /\b\d{3,}\b|\b(?:fcfa|xaf|cfa|francs?|usd|eur|dollars?|euros?|money|argent)\b|[$€]/;

/** Removes accents, capitals and typographic apostrophes: the patterns match plain text only. */
const plain = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[\u2018\u2019\u02bc`]/g, "'")
    .replace(/\s+/g, ' ');

export function mentionsOffAppPayment(text: string | null | undefined): boolean {
  if (!text) return false;
  const said = plain(text);
  if (PHRASES.some((phrase) => phrase.test(said))) return true;
  if (!PHONE_NUMBER.test(said)) return false;
  if (PAY_VERB.test(said)) return true;
  // The digits of the phone number don't count as an amount.
  return SEND_VERB.test(said) && AMOUNT.test(said.replace(new RegExp(PHONE_NUMBER, 'g'), ' '));
}
