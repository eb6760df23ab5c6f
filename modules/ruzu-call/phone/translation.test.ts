import { translation } from './translation';

/** The languages on the phone, and those that it has downloaded. */
const mockPhone = { has: new Set(['en']), fetched: [] as string[] };
jest.mock('expo-translate-text', () => ({
  async onTranslateTask({ input, sourceLangCode = 'en', targetLangCode }: Record<string, string>) {
    if (targetLangCode === 'xx')
      throw Object.assign(new Error('Invalid target language: xx'), { code: 'INVALID_PARAMETER' });
    for (const language of [sourceLangCode, targetLangCode!]) {
      if (!mockPhone.has.has(language)) mockPhone.fetched.push(language);
      mockPhone.has.add(language);
    }
    return { translatedTexts: `${targetLangCode}: ${input}`, sourceLanguage: sourceLangCode };
  },
}));

const FRENCH = 'Je ne suis pas encore là';
const SPANISH = 'Nos vemos mañana en el mercado';

test('A language is downloaded only on request, and never for a text that needs no translation', async () => {
  const byItself = (text: string, into: string) => translation.translate!(text, into, true);
  expect(await byItself(FRENCH, 'fr')).toBe('SAME');
  await expect(byItself(SPANISH, 'fr')).rejects.toMatchObject({ message: 'E_NEEDS_DOWNLOAD:fr' });
  await expect(byItself('ok merci', 'en')).rejects.toMatchObject({ code: 'E_LANGUAGE' });
  expect(mockPhone.fetched).toEqual([]);

  expect(await translation.downloadTranslation!('fr', false)).toBe(true);
  await expect(byItself(SPANISH, 'fr')).rejects.toMatchObject({ message: 'E_NEEDS_DOWNLOAD:es' });
  expect(await translation.translate!(SPANISH, 'fr', false)).toBe(`fr: ${SPANISH}`);
  expect(await byItself(SPANISH, 'fr')).toBe(`fr: ${SPANISH}`);
  expect(mockPhone.fetched).toEqual(['fr', 'es']);
  await expect(translation.translate!(FRENCH, 'xx', false)).rejects.toMatchObject({
    code: 'E_LANGUAGE',
    message: expect.stringContaining('target'),
  });
});
