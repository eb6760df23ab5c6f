import { COUNTRY_CODES } from '@/i18n/names/countryData';
import { device } from '@/platform/device';
import { COUNTRIES, countryName, defaultCountry, findCountry, listCountries, searchCountries } from './countries';
import { getExampleNumber, mobileExamples } from './numberRules';
import {
  examplePlaceholder,
  formatAsYouType,
  formatPhone,
  homeCountry,
  isValidLocal,
  readTyped,
  toE164,
} from './phoneNumbers';

const country = (code: string) => findCountry(code)!;

test('every country has its names, its dial code and an example number', () => {
  expect(COUNTRIES.map(({ code }) => code)).toEqual(COUNTRY_CODES);
  const wrong = COUNTRIES.filter(
    (row) => !examplePlaceholder(row) || getExampleNumber(row.code, mobileExamples)?.countryCallingCode !== row.dial,
  );
  expect(wrong).toEqual([]);
  expect(countryName(country('CI'), 'fr')).toBe('Côte d’Ivoire');
});

// Numbers as people write them there, with or without the leading 0.
test.each([
  ['CM', '671234567', '6 71 23 45 67', '+237671234567'],
  ['CM', '237671234567', '237 6 71 23 45 67', '+237671234567'],
  ['NG', '08021234567', '0802 123 4567', '+2348021234567'],
  ['GA', '06031234', '06 03 12 34', '+24106031234'],
  ['TD', '63012345', '63 01 23 45', '+23563012345'],
  ['GQ', '222123456', '222 123 456', '+240222123456'],
  ['CG', '061234567', '06 123 4567', '+242061234567'],
  ['CF', '70012345', '70 01 23 45', '+23670012345'],
  ['FR', '0612345678', '06 12 34 56 78', '+33612345678'],
])('a number of %s (%s) shows as %s and is stored as %s', (code, digits, shown, stored) => {
  expect([formatAsYouType(digits, country(code)), toE164(digits, country(code))]).toEqual([shown, stored]);
  expect([isValidLocal(digits, country(code)), isValidLocal(digits.slice(0, -2), country(code))]).toEqual([
    true,
    false,
  ]);
});

test.each([
  ['', ''],
  [null, ''],
  ['+237671234567', '+237 6 71 23 45 67'],
  ['671234567', '+237 6 71 23 45 67'],
  ['6 71-23.45(67)', '+237 6 71 23 45 67'],
  ['237671234567', '+237 6 71 23 45 67'],
  ['+33612345678', '+33 6 12 34 56 78'],
  ['+12', '+12'],
])('a stored number "%s" shows as "%s"', (stored, shown) => {
  expect(formatPhone(stored)).toBe(shown);
});

test.each([
  ['CM', '', '+237 6 71 23 45 67', '671234567'],
  ['FR', '', '+237 671234567', '237671234567'],
  ['CM', '6 71', '6 71a', '671'],
  ['CM', '', '12345678901234567', '123456789012345'],
  // The formatting adds the bracket, so deleting it must also delete the digit before it.
  ['US', '(213)', '(213', '21'],
  ['CM', '6 71 23', '6 71 2', '6712'],
])('in the phone field for %s, changing "%s" to "%s" gives the digits %s', (code, before, text, digits) => {
  expect(readTyped(text, before, country(code))).toBe(digits);
});

const found = (text: string, lang: 'en' | 'fr' = 'en') =>
  searchCountries(listCountries(lang), text).map((row) => row.country.code);

test.each([
  ['en', 'cam', ['KH', 'CM']],
  ['en', '+237', ['CM']],
  ['en', '+ 237', []],
  ['en', 'gb', ['GB']],
  ['en', 'uk', ['UA']],
  ['en', '44', ['GG', 'IM', 'JE', 'GB']],
  ['en', ' Côte', ['CI']],
  ['fr', 'etats', ['US', 'VI']],
  ['fr', 'germany', []],
] as const)('a search in %s for "%s" finds %j', (lang, text, codes) => {
  expect(found(text, lang)).toEqual(codes);
});

test('without a search, the most common countries come first, then all others by name', () => {
  const codes = found('');
  expect(codes.slice(0, 3)).toEqual(['CM', 'FR', 'BE']);
  expect([codes.length, new Set(codes).size, codes[15], codes.at(-1)]).toEqual([245, 245, 'AF', 'ZW']);
});

test.each([
  ['FR', 'FR'],
  ['AQ', 'CM'],
  ['', 'CM'],
])('on a phone with the region "%s", the default country is %s', (region, code) => {
  jest.spyOn(device, 'locales').mockReturnValueOnce([{ language: 'fr', region, tag: 'fr' }]);
  expect(defaultCountry().code).toBe(code);
});

test('numbers in a browser begin with the country of the own number, whatever the language of the browser', () => {
  jest.spyOn(device, 'locales').mockReturnValue([{ language: 'en', region: 'US', tag: 'en-US' }]);
  expect(['+237650000001', '+33612345678', undefined].map((own) => homeCountry(own).code)).toEqual(['CM', 'FR', 'US']);
});
