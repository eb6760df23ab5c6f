/** Finds settings by title or synonym. */
import type { Path } from '@/foundation/links/path';
import { searchable } from '@/foundation/text/searchable';
import type { Dictionary } from '@/i18n/en';
import type { SmallKey } from '@/i18n/types';

/** Key of a title in the main dictionary or in the small texts. */
export type TitleKey = keyof Dictionary | SmallKey;

export interface SettingHit {
  key: TitleKey;
  /** "language" leads to the choice of languages, which has no address. */
  route: Path | 'language';
  /** Title of the screen that contains the setting. */
  sub?: TitleKey;
}

interface SettingEntry extends SettingHit {
  words: string;
}

type Line = [key: TitleKey, route: SettingHit['route'], sub: TitleKey | undefined, en: string, fr: string];

const SHOP: Line[] = [
  [
    'myShop',
    '/business/shop',
    undefined,
    'business store seller orders products catalogue share qr',
    'boutique magasin vendeur commandes produits catalogue partager',
  ],
  [
    'businessTools',
    '/business',
    undefined,
    'shop store seller name category address hours listing',
    'boutique magasin vendeur nom adresse horaires',
  ],
  ['bdgMyTitle', '/settings/badge', undefined, 'verified trusted seller', 'verifie confiance vendeur'],
];

const NO_SHOP: Line[] = [
  [
    'businessTools',
    '/business',
    undefined,
    'business shop store seller catalogue products profile',
    'boutique magasin vendeur catalogue produits vendre',
  ],
];

// The search matches parts of words: the query "lock" also finds a setting with the synonym "block".
const LINES: Line[] = [
  ['editProfile', '/profile-edit', undefined, 'name photo about status username', 'nom photo a propos pseudo image'],
  ['myQr', '/my-qr', undefined, 'qr code share link', 'partager lien'],
  ['starredMessages', '/starred', undefined, 'favourite saved', 'favoris enregistres etoile'],
  ['nearbyTitle', '/nearby', undefined, 'people around location', 'autour position gens'],
  ['linkedDevices', '/settings/devices', undefined, 'computer web desktop link', 'ordinateur pc web connecter'],
  ['recentSignIns', '/settings/devices', 'linkedDevices', 'login security new device', 'securite nouvel appareil'],
  ['logOutComputers', '/settings/devices', 'linkedDevices', 'sign out logout', 'quitter ordinateur'],
  ['privacy', '/settings/privacy', undefined, 'private security', 'prive securite'],
  ['lastSeenOnline', '/settings/privacy', 'privacy', 'online last seen', 'vu a presence'],
  ['readReceipts', '/settings/privacy', 'privacy', 'blue ticks seen', 'coches vu lu accuse'],
  ['profilePhoto', '/settings/privacy', 'privacy', 'picture avatar who can see', 'image avatar qui voit'],
  ['whoCanSee', '/settings/privacy', 'privacy', 'visibility', 'visibilite'],
  ['groupsPrivacy', '/settings/privacy', 'privacy', 'who can add me groups', 'ajout groupe'],
  ['blockUnknown', '/settings/privacy', 'privacy', 'strangers spam unknown', 'inconnus indesirables spam'],
  ['defaultTimer', '/settings/privacy', 'privacy', 'disappearing messages timer', 'ephemeres disparaitre minuteur'],
  ['appLock', '/settings/privacy', 'privacy', 'lock pin password', 'code mot de passe verrou'],
  ['fingerprintLock', '/settings/privacy', 'privacy', 'biometric face unlock', 'empreinte visage digitale'],
  [
    'twoStep',
    '/settings/privacy',
    'privacy',
    'two step verification pin password',
    'code pin deux etapes mot de passe',
  ],
  ['passkeys', '/settings/passkeys', 'privacy', 'passwordless sign in', 'sans mot de passe connexion'],
  ['blockedContacts', '/settings/blocked', undefined, 'block unblock', 'bloquer debloquer'],
  ['encryption', '/settings/encryption', undefined, 'e2e secure keys', 'securite cles bout en bout'],
  ['backupCode', '/settings/encryption', 'encryption', 'recovery key', 'cle secours'],
  ['chatsSettings', '/settings/chats', undefined, 'chat display', 'affichage'],
  ['theme', '/settings/chats', 'chatsSettings', 'dark light mode appearance', 'sombre clair nuit apparence couleur'],
  ['textSize', '/settings/chats', 'chatsSettings', 'font bigger larger', 'police lettres grand petit'],
  ['highContrast', '/settings/chats', 'chatsSettings', 'accessibility contrast', 'accessibilite lisible soleil'],
  ['reduceMotion', '/settings/chats', 'chatsSettings', 'animation accessibility', 'mouvement accessibilite'],
  ['defaultChatTheme', '/wallpaper', 'chatsSettings', 'wallpaper background', "fond d'ecran arriere-plan"],
  ['aiChatAllowed', '/settings/chats', 'chatsSettings', 'ai assistant', 'ia assistant'],
  ['chatBackup', '/settings/backup', undefined, 'backup restore save', 'restaurer sauvegarder'],
  ['backupFrequency', '/settings/backup', 'chatBackup', 'automatic daily weekly', 'chaque jour semaine frequence'],
  ['backupPassword', '/settings/backup', 'chatBackup', 'backup code', 'code'],
  ['notifications', '/settings/notifications', undefined, 'alerts sound vibrate', 'alertes son vibrer'],
  ['messageSound', '/settings/notifications', 'notifications', 'ringtone tone', 'sonnerie bruit'],
  [
    'quietHours',
    '/settings/notifications',
    'notifications',
    'do not disturb silent night',
    'ne pas deranger silence nuit',
  ],
  ['callSettings', '/settings/calls', undefined, 'calls voice video', 'appeler voix video'],
  ['callQuality', '/settings/calls', 'callSettings', 'hd video quality', 'qualite hd'],
  ['lowDataCalls', '/settings/calls', 'callSettings', 'data saver cheap', 'economie forfait'],
  ['noiseRemoval', '/settings/calls', 'callSettings', 'noise cancel', 'micro reduction'],
  ['echoFilter', '/settings/calls', 'callSettings', 'echo', 'echo'],
  ['ringWhenClosed', '/settings/calls', 'callSettings', 'incoming ring', 'sonnerie entrant'],
  ['storageData', '/settings/storage', undefined, 'space memory', 'espace memoire'],
  ['autoDownload', '/settings/storage', 'storageData', 'media photos videos wifi', 'medias photos videos wifi'],
  ['uploadWifiOnly', '/settings/storage', 'storageData', 'upload wifi data', 'envoi wifi'],
  ['dataUse', '/settings/storage', 'storageData', 'data usage mobile', 'forfait mobile economie internet'],
  [
    'clearCache',
    '/settings/storage',
    'storageData',
    'free space delete cache',
    'liberer espace supprimer cache effacer',
  ],
  ['moveAccount', '/settings/transfer', undefined, 'new phone transfer change number', 'nouveau telephone transferer'],
  ['deleteAccount', '/settings/delete-account', undefined, 'remove close erase', 'fermer effacer quitter'],
  ['meLanguage', 'language', undefined, 'translate', 'traduire francais anglais'],

  ['about', '/settings/privacy', 'whoCanSee', 'bio line', 'bio ligne'],
  ['hideOnline', '/settings/privacy', 'whoCanSee', 'invisible presence', 'invisible presence cacher'],
  ['camPhoneApp', '/settings/chats', 'chatsSettings', 'photos', 'photos'],
  ['contactJoinedTitle', '/settings/notifications', 'notifications', 'new people', 'nouveaux'],
  ['noAutoplay', '/settings/storage', 'storageData', 'status play', 'lecture statuts'],
  ['autoCallQuality', '/settings/storage', 'storageData', 'low data', 'economie'],
  ['xTitle', '/settings/extras', undefined, 'optional more', 'options plus'],
  ['xShare', '/settings/extras', 'xTitle', 'share menu files', 'menu fichiers'],
  ['xSilence', '/settings/extras', 'xTitle', 'strangers spam calls', 'appels spam sonnerie'],
  ['xQuick', '/settings/extras', 'xTitle', 'long press', 'appui long'],
  ['xClose', '/settings/extras', 'xTitle', 'audience', 'public'],
  ['xHideLocked', '/settings/extras', 'xTitle', 'secret', 'secret cacher'],
  ['xHours', '/settings/extras', 'xTitle', 'open closed', 'ouvert ferme heures'],
  ['helpTitle', '/help', undefined, 'question faq contact problem', 'question faq contact probleme'],
  ['legalTitle', '/legal', undefined, 'terms rules conditions', 'conditions regles confidentialite'],
];

/** English synonyms work in every language, because people know them from other apps. */
export function settingEntries(hasBusiness: boolean, lang = 'en'): SettingEntry[] {
  return [...(hasBusiness ? SHOP : NO_SHOP), ...LINES].map(([key, route, sub, en, fr]) => ({
    key,
    route,
    ...(sub && { sub }),
    words: lang === 'fr' ? `${en} ${fr}` : en,
  }));
}

/** Best matches first: titles that start with the query, then titles that contain it, then synonyms. */
export function searchSettings(
  entries: readonly SettingEntry[],
  textOf: (key: TitleKey) => string,
  query: string,
): SettingHit[] {
  const wanted = searchable(query).split(/\s+/).filter(Boolean);
  if (!wanted.length) return [];
  const ranks: SettingHit[][] = [[], [], []];
  for (const { words, ...hit } of entries) {
    const title = searchable(textOf(hit.key));
    const all = `${title} ${searchable(words)} ${hit.sub ? searchable(textOf(hit.sub)) : ''}`;
    if (!wanted.every((word) => all.includes(word))) continue;
    const rank = wanted.every((word) => title.startsWith(word))
      ? 0
      : wanted.every((word) => title.includes(word))
        ? 1
        : 2;
    ranks[rank]!.push(hit);
  }
  return ranks.flat();
}
