/**
 * Where features join the app. Each does so in its own `register.ts`, which `src/features/register.ts` imports; nothing in
 * this folder changes when a feature comes. Names are unique: signing up again takes the earlier one's place.
 */
import type { Stack } from 'expo-router';
import type { ComponentProps, ComponentType } from 'react';
import { createSignupList } from '@/foundation/stores/hookList';
import type { IconName } from '@/foundation/ui/icons/Icon';
import type { Dictionary } from '@/i18n/en';

export interface NamedList<T> {
  add(name: string, entry: T): void;
  /** In the order of signing up. */
  all(): [name: string, entry: T][];
}

function createNamedList<T>(): NamedList<T> {
  const entries = new Map<string, T>();
  return { add: (name, entry) => void entries.set(name, entry), all: () => [...entries] };
}

/**
 * Run for the account that uses the app: at the start, after signing in, and once more after old keys were brought back. A
 * step that returns a promise holds up the next ones. Whatever acts later must look whether `activeUid()` is still `uid`.
 */
export const onAccountStart = createSignupList<[uid: string]>();

/**
 * The same, but when the account's keys are in memory, or can't be had for now. Nothing of it runs while the person is
 * asked to bring old keys back.
 */
export const onAccountReady = createSignupList<[uid: string]>();

/** Asked before new keys are made: whoever can bring old data back names the screen that offers it. */
export const onOfferRestore = createSignupList<[uid: string, offer: (path: string) => void]>();

/** Mounted while somebody is signed in and screens can be opened; anew for each account. They usually draw nothing. */
export const services = createNamedList<ComponentType>();

/** Always there, above every screen: the camera, what plays on, and the like. */
export const hosts = createNamedList<ComponentType>();

export interface Tab {
  title: (t: Dictionary, lang: string) => string;
  icon: IconName;
  /** What waits there. */
  useBadge?: () => number;
}

/** By the name of the route in `src/screens/(tabs)`; a route that is not here has no place in the bar. */
export const tabs = createNamedList<Tab>();
export const TAB_ORDER: readonly string[] = ['chats', 'calls', 'discover', 'wallet', 'me'];

/**
 * For screens that open in a way of their own, by the name of their route. `dangerouslySingular` names what a screen
 * shows; only one of each name is open: opening it again brings it to the front with its new parameters.
 */
export const stackScreens =
  createNamedList<Pick<ComponentProps<typeof Stack.Screen>, 'options' | 'dangerouslySingular'>>();

export interface LaunchAction {
  title: (lang: string) => string;
  /** The screen that it opens. */
  href: `/${string}`;
}

/** Offered by a long press on the app's icon. */
export const launchActions = createNamedList<LaunchAction>();
