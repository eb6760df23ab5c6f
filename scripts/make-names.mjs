// Writes the names of countries, weekdays and months in all languages from this machine's own locale data into
// src/i18n/names. Run it again after adding a language: node scripts/make-names.mjs
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { getCountries, getExampleNumber } from 'libphonenumber-js/max';
import examples from 'libphonenumber-js/mobile/examples';
import { bin, root, runSilently } from './lib/tools.mjs';

const source = readFileSync(join(root, 'src/i18n/languages.ts'), 'utf8');
const languages = [...source.matchAll(/code: '(\w\w)'/g)].map((match) => match[1]);
const countries = getCountries()
  .filter((code) => getExampleNumber(code, examples))
  .sort();

// These languages have two forms of a month's name. This selects the one that is used without a day.
const STANDALONE = ['de', 'ru'];

function weekdays(lang) {
  const format = new Intl.DateTimeFormat(lang, { weekday: 'short', timeZone: 'UTC' });
  return Array.from({ length: 7 }, (_, day) => {
    if (lang === 'vi') return day === 0 ? 'CN' : `Thứ ${day + 1}`;
    return format.format(Date.UTC(2023, 0, 1 + day));
  });
}

function months(lang) {
  const options = STANDALONE.includes(lang) ? { month: 'short' } : { month: 'short', day: 'numeric' };
  const format = new Intl.DateTimeFormat(lang, { ...options, timeZone: 'UTC' });
  return Array.from({ length: 12 }, (_, month) => {
    if (lang === 'vi') return `Tháng ${month + 1}`;
    if (lang === 'ja' || lang === 'zh') return `${month + 1}月`;
    if (lang === 'ko') return `${month + 1}월`;
    return format.formatToParts(Date.UTC(2023, month, 1)).find((part) => part.type === 'month').value;
  });
}

const table = (make) => Object.fromEntries(languages.map((lang) => [lang, make(lang)]));
const names = table((lang) => {
  const display = new Intl.DisplayNames(lang, { type: 'region', style: 'long' });
  return countries.map((code) => display.of(code));
});

function write(name, note, exports) {
  const file = join(root, 'src/i18n/names', name);
  const body = Object.entries(exports).map(
    ([key, [type, value]]) => `export const ${key}: ${type} = ${JSON.stringify(value)};`,
  );
  writeFileSync(
    file,
    `/** ${note} Made by scripts/make-names.mjs. */\nimport type { Lang } from '../languages';\n\n${body.join('\n\n')}\n`,
  );
  runSilently(process.execPath, [bin('biome'), 'check', '--write', file]);
}

write('days.ts', 'Short names of weekdays (Sunday first) and months.', {
  WEEKDAYS: ['Record<Lang, readonly string[]>', table(weekdays)],
  MONTHS: ['Record<Lang, readonly string[]>', table(months)],
});
write('countryData.ts', 'Names of the countries in the order of their codes.', {
  COUNTRY_CODES: ['readonly string[]', countries],
  COUNTRY_NAMES_DATA: ['Record<Lang, readonly string[]>', names],
});
console.log(`${languages.length} languages, ${countries.length} countries`);
