/**
 * What other features bring to the list of chats, each from its own `register.ts`: screens to which it leads, and what it asks
 * of them. What needs something that nobody has brought is not offered.
 */
import type { ComponentType } from 'react';
import type { Dictionary } from '@/i18n/en';

interface Parts {
  /** Asks for what a call needs, then opens it. Rejects when it can't be placed. */
  placeCall(conv: string, video: boolean, name: string, t: Dictionary): Promise<unknown>;
  /** `on`: this person has a shop. */
  myBusiness(uid: string): Promise<{ on?: boolean }>;
  myCommunities(): Promise<readonly unknown[]>;
  /** Null: none yet. */
  myWallet(): Promise<unknown>;
  /** Whether the row of the locked chats is hidden. */
  useHideLocked(): boolean;
  /** Where the user's own photo is stored. */
  useOwnPhoto(): string | null | undefined;
  /** Stands above the chats when it has something to say. */
  Notices: ComponentType;
}

export const brought: Partial<Parts> = {};
const screens = new Set<string>();

/** `to`: names of routes, such as "/contacts" or "/contact/[id]". */
export function bringToChats({ to = [], ...parts }: Partial<Parts> & { to?: readonly `/${string}`[] }): void {
  for (const route of to) screens.add(route);
  Object.assign(brought, parts);
}

export const leadsTo = (route: string): boolean => screens.has(route);

/** Where a chat begins: among the contacts, or by the number of somebody. */
export const newChatPage = () => ['/contacts', '/new-chat'].find(leadsTo);
