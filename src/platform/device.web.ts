import Constants from 'expo-constants';
import type { Device } from './types';

// The first match wins, because most browsers also name the ones that they descend from.
const BROWSERS: [RegExp, string][] = [
  [/Edg(e|A|iOS)?\//, 'Edge'],
  [/OPR\/|Opera/, 'Opera'],
  [/SamsungBrowser\//, 'Samsung Internet'],
  [/Firefox\/|FxiOS\//, 'Firefox'],
  [/Chrome\/|CriOS\//, 'Chrome'],
  [/Safari\//, 'Safari'],
];
const SYSTEMS: [RegExp, string][] = [
  [/Android/, 'Android'],
  [/iPhone|iPad|iPod/, 'iOS'],
  [/Windows/, 'Windows'],
  [/CrOS/, 'ChromeOS'],
  [/Mac OS X|Macintosh/, 'Mac'],
  [/Linux/, 'Linux'],
];

const agent = navigator.userAgent;
const named = (list: [RegExp, string][]) => list.find(([pattern]) => pattern.test(agent))?.[1] ?? '';
const gigabytes = (navigator as { deviceMemory?: number }).deviceMemory ?? 0;
const reducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)');

const CLOCK_ITEM = 'ruzuvavi.clock';
const CLOCK_AFTER_MS = 8000;

/** The browser takes long to load its locale data, so each start uses the result of the previous one. */
function lookUpClock(): boolean {
  const { hourCycle } = new Intl.DateTimeFormat(undefined, { hour: 'numeric' }).resolvedOptions();
  const has24 = hourCycle?.startsWith('h2') ?? true;
  localStorage.setItem(CLOCK_ITEM, has24 ? '24' : '12');
  return has24;
}

export const device: Device = {
  maker: named(BROWSERS),
  model: named(SYSTEMS),
  systemVersion: /(?:Android|OS X|Windows NT|CPU (?:iPhone )?OS) ([\d._]+)/.exec(agent)?.[1]?.replace(/_/g, '.') ?? '',
  appVersion: Constants.expoConfig?.version ?? '',
  // The server always delivers the newest build, so there is no number to compare.
  buildNumber: '',
  totalMemory: gigabytes * 1024 ** 3,
  knowsRegion: false,
  locales: () =>
    navigator.languages.map((tag) => {
      const [language = 'en', ...rest] = tag.split('-');
      return { language, region: rest.find((part) => /^([A-Z]{2}|\d{3})$/.test(part)) ?? '', tag };
    }),
  uses24HourClock() {
    const known = localStorage.getItem(CLOCK_ITEM);
    if (known === null) return lookUpClock();
    setTimeout(lookUpClock, CLOCK_AFTER_MS);
    return known === '24';
  },
  prefersDark: () => matchMedia('(prefers-color-scheme: dark)').matches,
  setPageLanguage(lang) {
    document.documentElement.lang = lang;
  },
  setPageTheme(choice) {
    // `public/index.html` reads it.
    document.documentElement.dataset.theme = choice;
    localStorage.setItem('ruzuvavi.theme', choice);
  },
  prefersReducedMotion: async () => reducedMotion().matches,
  onReducedMotion(listener) {
    const query = reducedMotion();
    const changed = () => listener(query.matches);
    query.addEventListener('change', changed);
    return () => query.removeEventListener('change', changed);
  },
};
