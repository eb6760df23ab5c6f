/**
 * Detects the language of a message from short, frequent words. Returns null when unsure: messages are translated
 * automatically, and language packs of 30 MB are offered, only for messages that are certainly in another language.
 */
const WORDS: Record<string, string> = {
  en: 'the you and is are it that this for what with have not i my your me we was be do how of to in on will can please thanks hello when where they he she so but if',
  fr: 'je tu il elle on nous vous est pas les des une un le la et que qui pour dans sur avec mais ça c j d l suis es ai au du ce mon ma moi toi oui merci bonjour slt cv se sont plus quand où votre vos à',
  es: 'el los las que y es en un una por para con no lo la se mi tu yo pero como está estoy gracias hola qué muy más del al si de su sus cuando sin son tiene tengo usted',
  pt: 'o os as que e não é em um uma para com por eu você meu minha mas está estou obrigado obrigada olá muito mais do da no na se de seu sua ou são quando tem tenho ao',
  it: 'il lo gli la che e non è di un una per con sono mi ti io tu ma come sto grazie ciao molto più del della ho hai questo questa si in a tuo puoi quando ci al',
  de: 'ich du der die das und ist nicht ein eine mit für auf wir sie es bin hast habe wie was danke hallo aber auch zu den dem von im wenn werden kann noch dein',
  nl: 'ik je jij het de een en is niet van met voor wij we maar ook heb hoe wat dank bedankt hallo op te dat om deze kan zijn er aan naar mijn als in',
  pl: 'ja ty nie to jest się w na z i co jak mam do że ale tak dziękuję cześć dla po czy są jeszcze już tylko masz o twoje od',
  tr: 'ben sen bir ve bu ne için çok var yok değil mi da de nasıl teşekkür merhaba evet ama ile daha veya sonra olarak o',
  vi: 'tôi bạn là không có và của một cho được này đã em anh chị đang gì cảm ơn người để trong khi với các hãy',
  id: 'saya kamu aku tidak yang dan di ini itu ada apa bisa untuk dengan sudah akan terima kasih ya ke dari lagi atau belum pada dalam',
  sw: 'mimi wewe ni na ya wa kwa hii sana habari asante nini lakini yako yangu niko uko leo kesho sawa kwenye ili au bado hakuna wako la cha za hiyo huyu',
  ru: 'и в не на что я ты это как мы вы он она с по но а у для да нет мне привет спасибо был есть все если или',
  uk: 'і в не на що я ти це як ми ви він вона з по але а у для та так ні мені привіт дякую був є все якщо або',
};

/** Ignores accents, because many people type without them. */
const wordsOf = (text: string): string[] =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .match(/\p{L}+/gu) ?? [];

const languagesOf = new Map<string, Set<string>>();
for (const [language, words] of Object.entries(WORDS)) {
  for (const word of wordsOf(words)) languagesOf.set(word, new Set(languagesOf.get(word)).add(language));
}

/** Letters that only one of the languages uses. Japanese comes before Chinese, because it uses Chinese characters too. */
const LETTERS: [RegExp, string | null][] = [
  [/\p{Script=Hangul}/u, 'ko'],
  [/[\p{Script=Hiragana}\p{Script=Katakana}]/u, 'ja'],
  [/\p{Script=Han}/u, 'zh'],
  [/\p{Script=Devanagari}/u, 'hi'],
  // Persian, Urdu and other languages with Arabic letters.
  [/[پچژگٹڈڑےکی]/u, null],
  [/\p{Script=Arabic}/u, 'ar'],
  [/[ơưấầẩậắằếềểệốồổộớờởợứừửự]/i, 'vi'],
  // Other languages with Cyrillic letters.
  [/[ўјљњђћџқғүұһөә]/i, null],
  [/[їєґ]/i, 'uk'],
  [/[ыэё]/i, 'ru'],
];

export function languageOf(text: string): string | null {
  const letters = LETTERS.find(([sign]) => sign.test(text));
  if (letters) return letters[1];
  const points = new Map<string, number>();
  for (const word of wordsOf(text)) {
    const languages = languagesOf.get(word) ?? new Set();
    for (const one of languages) points.set(one, (points.get(one) ?? 0) + 1 / languages.size);
  }
  const [best, second] = [...points].sort(([, a], [, b]) => b - a);
  return best && best[1] >= 1.5 && best[1] >= 2 * (second?.[1] ?? 0) ? best[0] : null;
}
