/** Where features join the app, each from its own `register.ts`. Imports types only, so that joining costs nothing at the start. */
import type { Stack } from 'expo-router';
import type { ComponentProps, ComponentType } from 'react';
import { createHookList } from '@/foundation/stores/hookList';
import { createSlots } from '@/foundation/stores/slots';
import type { IconName } from '@/foundation/ui/icons/Icon';
import type { Dictionary } from '@/i18n/en';

/**
 * Run for the account that uses the app: at the start, after signing in, and once more after old keys were brought back. A
 * step that returns a promise holds up the next ones. Whatever acts later must look whether `activeUid()` is still `uid`.
 */
export const onAccountStart = createHookList<[uid: string]>();

/**
 * The same, but when the account's keys are in memory, or can't be had for now. Nothing of it runs while the person is
 * asked to bring old keys back.
 */
export const onAccountReady = createHookList<[uid: string]>();

/** Asked before new keys are made: whoever can bring old data back names the screen that offers it. */
export const onOfferRestore = createHookList<[uid: string, offer: (path: string) => void]>();

/** Mounted while somebody is signed in and screens can be opened; anew for each account. They usually draw nothing. */
export const services = createSlots<ComponentType>();

/** Always there, above every screen: the camera, what plays on, the sheets that features open from anywhere. */
export const hosts = createSlots<ComponentType>();

export interface Tab {
  title: (t: Dictionary, lang: string) => string;
  icon: IconName;
  /** What waits there. */
  useBadge?: () => number;
}

/** By the name of the route in `src/screens/(tabs)`; a route that is not here has no place in the bar. */
export const tabs = createSlots<Tab, 'chats' | 'calls' | 'discover' | 'wallet' | 'me'>([
  'chats',
  'calls',
  'discover',
  'wallet',
  'me',
]);

/** The seller's desk, by the name of the route like `tabs`. Only the frame of wide windows leads to it. */
export const deskTabs = createSlots<Tab, 'desk' | 'desk-orders' | 'desk-products' | 'desk-sales'>([
  'desk',
  'desk-orders',
  'desk-products',
  'desk-sales',
]);

/**
 * For screens that open in a way of their own, by the name of their route. `dangerouslySingular` names what a screen
 * shows; only one of each name is open: opening it again brings it to the front with its new parameters.
 */
export const stackScreens = createSlots<Pick<ComponentProps<typeof Stack.Screen>, 'options' | 'dangerouslySingular'>>();

interface LaunchAction {
  title: (lang: string) => string;
  /** The screen that it opens. */
  href: `/${string}`;
}

/** Offered by a long press on the app's icon. */
export const launchActions = createSlots<LaunchAction, 'msg' | 'voice' | 'notes' | 'text'>([
  'msg',
  'voice',
  'notes',
  'text',
]);

/** Above the list of chats; each draws nothing while it has nothing to say. */
export const listNotices = createSlots<ComponentType, 'team' | 'update'>(['team', 'update']);

/** Blocks of the discover tab, below the statuses. */
export const discoverBlocks = createSlots<ComponentType, 'shops' | 'channels'>(['shops', 'channels']);

/**
 * What leads from the Me tab to other features, each in its fixed place: a whole card for whoever has a shop (`businessCard`)
 * or has none (`businessTools`), else a row with the line below it. They draw nothing where they do not apply.
 */
export const meRows = createSlots<ComponentType, 'businessCard' | 'admin' | 'nearby' | 'businessTools' | 'invite'>();

/** Cards of the privacy settings that belong to other features. */
export const privacyCards = createSlots<ComponentType, 'nearby'>();

/** On the page about a person. They draw nothing where they do not apply. */
export const contactCards = createSlots<ComponentType<{ id: string; name: string }>, 'business' | 'moments'>();
