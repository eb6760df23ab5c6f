/** Slots through which features join the app, each from its own `register.ts`. Imports only types, for a fast start. */
import type { Stack } from 'expo-router';
import type { ComponentProps, ComponentType } from 'react';
import type { Path } from '@/foundation/links/path';
import { createHookList } from '@/foundation/stores/hookList';
import { createSlots } from '@/foundation/stores/slots';
import type { IconName } from '@/foundation/ui/icons/Icon';
import type { Dictionary } from '@/i18n/en';

/**
 * Runs for the active account: at the start, after a sign-in, and again after old keys were restored. A step that
 * returns a promise delays the next ones. Code that acts later must check whether `activeUid()` is still `uid`.
 */
export const onAccountStart = createHookList<[uid: string]>();

/**
 * Like `onAccountStart`, but runs when the account's keys are in memory or can't be loaded for now. Does not run
 * while the user is asked to restore old keys.
 */
export const onAccountReady = createHookList<[uid: string]>();

/** Runs before new keys are created. A feature that can restore old data offers the path of its screen. */
export const onOfferRestore = createHookList<[uid: string, offer: (path: Path) => void]>();

/** Mounted while a user is signed in and screens can open, and anew for each account. They usually render nothing. */
export const services = createSlots<ComponentType>();

/** Always mounted, above every screen: the camera, continuing playback, and sheets that open from anywhere. */
export const hosts = createSlots<ComponentType>();

export interface Tab {
  title: (t: Dictionary, lang: string) => string;
  icon: IconName;
  /** The number on the tab. */
  useBadge?: () => number;
}

/** By the name of the route in `src/screens/(tabs)`. The tab bar shows only the routes named here. */
export const tabs = createSlots<Tab, 'chats' | 'calls' | 'discover' | 'wallet' | 'me'>([
  'chats',
  'calls',
  'discover',
  'wallet',
  'me',
]);

/** The tabs of the seller's desk, by the name of the route like `tabs`. Only the sidebar of wide windows shows them. */
export const deskTabs = createSlots<Tab, 'desk' | 'desk-orders' | 'desk-products' | 'desk-sales'>([
  'desk',
  'desk-orders',
  'desk-products',
  'desk-sales',
]);

/**
 * Options for screens that open in a special way, by the name of their route. `dangerouslySingular` names what a
 * screen shows. Only one screen of each name is open: opening it again brings it to the front with new parameters.
 */
export const stackScreens = createSlots<Pick<ComponentProps<typeof Stack.Screen>, 'options' | 'dangerouslySingular'>>();

interface LaunchAction {
  title: (lang: string) => string;
  /** The screen that the action opens. */
  href: Path;
}

/** The actions that a long press on the app's icon offers. */
export const launchActions = createSlots<LaunchAction, 'msg' | 'voice' | 'notes' | 'text'>([
  'msg',
  'voice',
  'notes',
  'text',
]);

/** Notices above the chat list. Each renders nothing while it has nothing to say. */
export const listNotices = createSlots<ComponentType, 'team' | 'update'>(['team', 'update']);

/** Blocks of the discover tab, below the statuses. */
export const discoverBlocks = createSlots<ComponentType, 'shops' | 'channels'>(['shops', 'channels']);

/**
 * Links from the Me tab to other features, each in its fixed place. `businessCard` (for users with a shop) and
 * `businessTools` (without one) are whole cards, the others are rows with a line below. They render nothing where
 * they do not apply.
 */
export const meRows = createSlots<ComponentType, 'businessCard' | 'admin' | 'nearby' | 'businessTools' | 'invite'>();

/** Cards in the privacy settings that belong to other features. */
export const privacyCards = createSlots<ComponentType, 'nearby'>();

/** Cards on the page about a person. They render nothing where they do not apply. */
export const contactCards = createSlots<ComponentType<{ id: string; name: string }>, 'business' | 'moments'>();
