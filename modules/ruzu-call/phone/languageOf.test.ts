import { languageOf } from './languageOf';

test.each([
  ['fr', 'slt tu es ou'],
  ['fr', "Bonjour, comment vas-tu ? J'espère que la famille va bien."],
  ['en', 'Hi, how are you doing today?'],
  ['es', 'nos vemos mañana en el mercado'],
  ['pt', 'Oi, tudo bem com você?'],
  ['sw', 'Habari yako? Nitakutumia pesa leo jioni'],
  ['vi', 'Chúng tôi đến mọi nơi'],
  ['uk', 'Привіт, я надішлю тобі гроші'],
  ['ru', 'Привет, как дела? Я отправлю тебе деньги'],
  ['ja', '今日はどうですか'],
  ['zh', '你今天怎么样？'],
  // Names, numbers, single words and unsupported languages: no result is better than a wrong one.
  [null, 'ok merci'],
  [null, 'Mbolo, o ne mvoe ?'],
  [null, '200 000 FCFA 👍'],
  [null, 'آپ کیسے ہیں؟'],
])('%s: %s', (language, text) => expect(languageOf(text)).toBe(language));
