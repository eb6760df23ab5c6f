/*
 * Holds the groups of settings links as data, together with the test for whether a path is one of
 * them. `SettingsNav` draws the groups in the order given here, and uses the test to choose
 * between replacing and pushing a page. Adding a link therefore changes both the list and the
 * treatment of its path.
 */
import type { Path } from '@/foundation/links/path';
import type { IconName } from '@/foundation/ui/icons/Icon';
import type { Dictionary } from '@/i18n/en';
import { smallText } from '@/i18n/smallText';

interface SettingsLink {
  icon: IconName;
  /**
   * A function rather than a text, so that the label follows the language at each render. `lang`
   * serves labels that come from `smallText` instead of the dictionary.
   */
  label: (t: Dictionary, lang: string) => string;
  to: Path;
}

/**
 * The path of a group's first link is its React key, so no two groups may begin with the same
 * path.
 */
export const SETTINGS: readonly { title: (t: Dictionary) => string; links: readonly SettingsLink[] }[] = [
  {
    title: (t) => t.meSecAccount,
    links: [
      { icon: 'me', label: (t) => t.editProfile, to: '/profile-edit' },
      { icon: 'laptop', label: (t) => t.linkedDevices, to: '/settings/devices' },
      { icon: 'location', label: (t) => t.nearbyTitle, to: '/nearby' },
      { icon: 'phoneMove', label: (t) => t.moveAccount, to: '/settings/transfer' },
    ],
  },
  {
    title: (t) => t.meSecChats,
    links: [
      { icon: 'star', label: (t) => t.starredMessages, to: '/starred' },
      { icon: 'chat', label: (t) => t.chatsSettings, to: '/settings/chats' },
      { icon: 'sparkle', label: (_, lang) => smallText(lang, 'xTitle'), to: '/settings/extras' },
      { icon: 'bell', label: (t) => t.notifications, to: '/settings/notifications' },
      { icon: 'phone', label: (t) => t.callSettings, to: '/settings/calls' },
      { icon: 'storage', label: (t) => t.storageData, to: '/settings/storage' },
    ],
  },
  {
    title: (t) => t.meSecPrivacy,
    links: [
      { icon: 'shield', label: (t) => t.privacy, to: '/settings/privacy' },
      { icon: 'lock', label: (t) => t.encryption, to: '/settings/encryption' },
      { icon: 'block', label: (t) => t.blockedContacts, to: '/settings/blocked' },
    ],
  },
  {
    // '/business' belongs to the desk section, so opening it in a wide window hides the list of
    // settings, while '/settings/badge' keeps it.
    title: (t) => t.meSecBusiness,
    links: [
      { icon: 'store', label: (t) => t.businessTools, to: '/business' },
      { icon: 'checkCircle', label: (t) => t.bdgMyTitle, to: '/settings/badge' },
    ],
  },
  {
    // '/legal' is listed for its link only: it opens without the frame and doesn't count as a
    // settings page below.
    title: (t) => t.meSecHelp,
    links: [
      { icon: 'chat', label: (t) => t.helpTitle, to: '/help' },
      { icon: 'share', label: (t) => t.invTitle, to: '/invite' },
      { icon: 'file', label: (t) => t.legalTitle, to: '/legal' },
      { icon: 'trash', label: (t) => t.deleteAccount, to: '/settings/delete-account' },
    ],
  },
];

/** Whether the path is a settings page. In a wide window, it needs no back button beside the list of settings. */
export const isSettingsPage = (path: string): boolean =>
  path !== '/legal' && SETTINGS.some(({ links }) => links.some(({ to }) => to === path));
