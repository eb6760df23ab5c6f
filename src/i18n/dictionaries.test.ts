import { readdirSync } from 'node:fs';
import type { Dictionary } from './en';
import { loadLanguage, stringsFor } from './engine';
import { EVERYONE_WORDS } from './everyone';
import { isLang } from './languages';
import { catalogueTexts } from './screenTables/catalogue';
import { deskTexts } from './screenTables/desk';
import { FAQ } from './screenTables/faq';
import { ordersTexts } from './screenTables/orders';
import { productTexts } from './screenTables/product';
import { productsTexts } from './screenTables/products';
import { salesTexts } from './screenTables/sales';
import { SMALL } from './smallTable';
import { extraTexts } from './smallText';
import type { SmallTexts } from './types';

type Text = string | ((...values: unknown[]) => string);
type Texts = Record<string, Text | undefined>;

/** Every language that has a folder. */
const LANGS = readdirSync(__dirname).filter(isLang);

/** Reading an unknown key loads the texts that the first screens do without. */
function completed<Table extends object>(table: Table): Table {
  Reflect.get(table, '');
  return table;
}

const dictionaryOf = (lang: string): Dictionary =>
  lang === 'en' ? completed(require('./en').default) : require(`./${lang}/pack`).dictionary;
const treeOf = (lang: string) => require(`./${lang}/tree`).default;

/** All texts by their path: the main dictionary's by key, the others with their section in front. */
function flat(value: unknown, path = ''): Texts {
  if (typeof value !== 'object') return { [path]: value as Text };
  return Object.assign({}, ...Object.entries(value!).map(([key, part]) => flat(part, path ? `${path}.${key}` : key)));
}

/** The tables contain English and French. Each other language has a tree in its folder. */
function isInTables(lang: string): lang is 'en' | 'fr' {
  return lang === 'en' || lang === 'fr';
}

function textsOf(lang: string): Texts {
  if (!isInTables(lang)) return { ...flat(dictionaryOf(lang)), ...flat(treeOf(lang)) };
  const rows = Object.entries(completed(SMALL) as SmallTexts);
  const beside = {
    desk: deskTexts[lang],
    orders: ordersTexts[lang],
    products: productsTexts[lang],
    sales: salesTexts[lang],
    product: productTexts[lang],
    catalogue: catalogueTexts[lang],
    small: Object.fromEntries(rows.map(([key, [en, fr]]) => [key, lang === 'en' ? en : fr])),
    faq: Object.assign({}, ...(FAQ[lang] ?? []).map(({ q, a }, i) => ({ [`q${i}`]: q, [`a${i}`]: a }))),
  };
  return { ...flat(dictionaryOf(lang)), ...flat(beside) };
}

const english = textsOf('en');

/** These texts may stay English in every language but French. */
const MAY_BE_ENGLISH = /^small\.(contactJoined|updAvail)/;
/** Paths and icon names, which are the same in every language. */
const SAME_EVERYWHERE = /^desk\.actions\.\d\.[23]$/;

/** What each entry of a tontine's activity list must show: the name, the round, the amount. */
const EVENTS: Record<string, string[]> = {
  created: [],
  joined: ['Awa'],
  left: ['Awa'],
  removed: ['Awa'],
  started: [],
  round_open: ['41', 'Awa'],
  paid: ['Awa'],
  fined: ['Awa', '42 FCFA'],
  round_closed: ['41'],
  paid_out: ['Awa', '42 FCFA'],
  finished: [],
  cancelled: [],
  attempt_failed: ['Awa'],
  refunded: ['Awa'],
  share: ['Awa'],
  rules: [],
  meeting_fine: ['Awa', '42 FCFA'],
  unheard_of: ['unheard_of'],
};

interface Call {
  values: unknown[];
  shows: unknown[];
}

/** Formatters that choose their text by a keyword instead of showing it. */
const KEYWORD_FORMATTERS: Record<string, Call[]> = {
  tnEvent: Object.entries(EVENTS).map(([kind, shows]) => ({ values: [kind, 'Awa', 41, '42 FCFA'], shows })),
  sysTMeet: ['absent', 'late'].map((kind) => ({ values: ['Awa', kind, '42'], shows: ['Awa', '42'] })),
};

function callsOf(key: string, model: Text): Call[] {
  if (typeof model === 'string') return [{ values: [], shows: [] }];
  const values = [41, 42, 43].slice(0, model.length);
  const counts = [0, 1, 2, 5, 21].map((count) => ({ values: values.map(() => count), shows: [] }));
  return KEYWORD_FORMATTERS[key] ?? [{ values, shows: values }, ...counts];
}

function say(text: Text, values: unknown[]): string {
  if (typeof text === 'string') return text.replace(/\{(\d)\}/g, (_, i) => String(values[i]));
  try {
    return text(...values);
  } catch {
    // This formatter takes words, not numbers.
    return text(...values.map(String));
  }
}

const places = (text: Text) => (typeof text === 'string' ? (text.match(/\{\w+\}/g) ?? []).sort().join() : '');
const breaks = (text: string) => text.split('\n').length - 1;
const appName = (text: string) => text.match(/Ruzu(vavi)?/)?.[0] ?? '';

function faultsOf(lang: string, key: string, model: Text | undefined, text: Text | undefined): string[] {
  if (model === undefined) return ['is not in English'];
  if (text === undefined) return lang !== 'fr' && MAY_BE_ENGLISH.test(key) ? [] : ['is missing'];
  if (SAME_EVERYWHERE.test(key)) return text === model ? [] : ['must be as in English'];
  if (typeof model === 'function' && typeof text === 'string' && key.includes('.')) {
    if (places(text) !== '{0}') return ['must hold {0} once'];
  } else {
    if (typeof text !== typeof model) return [`must be a ${typeof model}`];
    if (text.length !== model.length && typeof text === 'function') return [`must take ${model.length} values`];
    if (places(text) !== places(model)) return [`must hold the places ${places(model)}`];
  }
  return callsOf(key, model).flatMap(({ values, shows }) => {
    const said = say(text, values);
    const meant = say(model, values);
    const call = values.length ? ` (${values.join()})` : '';
    const faults: [found: boolean, fault: string][] = [
      [!said.trim() && meant !== '', `is empty${call}`],
      ...shows.map((value): [boolean, string] => [!said.includes(String(value)), `does not show ${value}${call}`]),
      [breaks(said) !== breaks(meant), `must have ${breaks(meant)} line breaks`],
      [!said.includes(appName(meant)), `must name ${appName(meant)}`],
    ];
    return faults.filter(([found]) => found).map(([, fault]) => fault);
  });
}

/** Texts that mention a button, a heading or a way through the app, with the labels that they must repeat. */
const CITED_LABELS: Record<string, string[]> = {
  permHowTo: ['contactsOpenSettings'],
  autoDownloadNote: ['autoWifi'],
  profilePhotoHint: ['tabMe', 'privacy'],
  nearbyOffHint: ['tabMe', 'privacy'],
  soundDefaultSetting: ['tabMe', 'notifications'],
  transferNewPhoneHint: ['tabMe', 'moveAccount'],
  backupCodeNote: ['tabMe', 'moveAccount'],
  transferStep1: ['transferMakeCode'],
  transferStep3: ['transferHaveCode'],
  noShopsHint: ['tabMe', 'businessTools', 'shopListed'],
  noOrdersSold: ['tabMe', 'businessTools', 'catalogue'],
  payErrProtected: ['protectedPayment'],
  tnSponsorShareText: ['tabWallet', 'tnTitle', 'tnSponsorEntry'],
  payErrFrozen: ['tabWallet', 'wsTitle'],
  pcWarnFrozen: ['tabWallet', 'wsTitle'],
  payErrPerLimit: ['tabWallet', 'wsTitle'],
  payErrDayLimit: ['tabWallet', 'wsTitle'],
  admOfficialHint: ['ruzuvaviTeam'],
  admOffSentMe: ['ruzuvaviTeam'],
  shopCustomersHint: ['tabDiscover', 'shops'],
  communityStartBody: ['addGroupToCommunity'],
  linkStep2: ['tabMe', 'linkedDevices', 'linkComputer'],
  translateDownloadFailed: ['modeSaver'],
  escrowHeldBuyer: ['escrowRelease'],
  aiChatAllowedHint: ['aiSummarize', 'aiSuggestReply'],
  admAddAdmin: ['admUsers', 'admMakeAdmin'],
  stkSavedEmpty: ['stkAddToMyStickers'],
  deleteAccountAlternative: ['moveAccount'],
  noStarred: ['star'],
  peerTranslating: ['translateCall'],
  inviteHowTo: ['tabChats'],
  shopQrHint: ['tabChats'],
  lockChatDone: ['lockedChats'],
  admMarketLocked: ['admDisputeKey'],
  labelsHint: ['labelNewOrder', 'labelPaid', 'labelDelivered'],
  admAnnouncementsHint: ['tabChats'],
  admAnnPostHint: ['tabChats'],
  'small.xHoursHint': ['businessTools', 'autoTitle'],
  'small.odBuyerConfirms': ['escrowRelease'],
  'small.stReplyHint': ['small.stReplyNone'],
  'small.xCloseHint': ['small.cfList'],
  'small.rcAutoHint': ['privacy', 'readReceipts'],
  'small.xQuickHint': ['small.qaMsg', 'small.qaVoice', 'small.qaText'],
  'product.soldOutHint': ['catalogue.soldOut'],
  'product.propGoneHint': ['catalogue.gone'],
  'product.courseGoneHint': ['catalogue.full'],
  'product.tripGoneHint': ['catalogue.booked'],
  'product.listingGoneHint': ['catalogue.unavail'],
  'faq.a0': ['tabDiscover', 'shops', 'tabWallet', 'scanToPay'],
  'faq.a1': ['tabWallet', 'protectedPayment', 'tabMe', 'meSecHelp', 'legalTitle'],
  'faq.a2': ['tabWallet', 'payHistory'],
  'faq.a3': ['tabMe', 'businessTools'],
  'faq.a4': ['tabMe', 'moveAccount'],
  'faq.a5': ['tabMe', 'privacy'],
  'faq.a6': ['tabMe', 'meSecHelp', 'deleteAccount'],
};

/** Arguments that may be empty, by position. The sentence must then have no gap. */
const MAY_BE_EMPTY: Partial<Record<keyof Dictionary, number>> = {
  chatsEmptyTitle: 0,
  securityCodeHow: 0,
  phoneInvalid: 0,
  productShareText: 1,
};

/** Texts that count people or hours, next to the value that is counted. */
const COUNTED = {
  splitSent: 0,
  admOffSentAll: 0,
  admOffSentTo: 0,
  invInvited: 0,
  tnFineLine: 1,
  bdgChkReports: 0,
} as const;
/** These languages have another word for one than for several. The rest has one word, or names the number apart. */
const WITH_PLURALS = ['en', 'fr', 'de', 'es', 'it', 'pt'];

describe.each(LANGS)('the texts in "%s"', (lang) => {
  const texts = textsOf(lang);

  test('are complete and show their arguments', () => {
    const keys = new Set([...Object.keys(english), ...Object.keys(texts)]);
    const faults = [...keys].flatMap((key) =>
      faultsOf(lang, key, english[key], texts[key]).map((fault) => `${lang}: ${key} ${fault}`),
    );
    expect(faults).toEqual([]);
  });

  test('name buttons and screens by their real labels', () => {
    const faults = Object.entries(CITED_LABELS).flatMap(([key, labels]) =>
      labels
        .filter((label) => !say(texts[key] ?? '', ['', '', '']).includes(String(texts[label])))
        .map((label) => `${lang}: ${key} must name "${texts[label]}" (${label})`),
    );
    expect(faults).toEqual([]);
  });

  if (!isInTables(lang))
    test('are found by the app', async () => {
      await loadLanguage(lang);
      const dictionary = stringsFor(lang) === dictionaryOf(lang);
      const tree = extraTexts(lang, 'faq') === treeOf(lang).faq;
      expect({ lang, dictionary, tree }).toEqual({ lang, dictionary: true, tree: true });
    });

  if (WITH_PLURALS.includes(lang))
    test('speak of one as one', () => {
      const alike = Object.entries(COUNTED).filter(([key, place]) => {
        const words = (count: number) => say(texts[key]!, [0, 0].with(place, count)).replace(String(count), '');
        return words(1) === words(2);
      });
      expect(alike).toEqual([]);
    });

  test('leave no gap where a value is empty', () => {
    const gaps = Object.entries(MAY_BE_EMPTY).filter(([key, place]) => {
      const values = ['41', '42', '43'];
      const gap = say(texts[key]!, values).replace(values[place]!, '');
      return say(texts[key]!, values.with(place, '')) === gap;
    });
    expect(gaps).toEqual([]);
  });
});

test('a mention of everyone is recognised in every language', () => {
  expect(LANGS.filter((lang) => !EVERYONE_WORDS.includes(dictionaryOf(lang).everyone))).toEqual([]);
});
