/**
 * What later features offer to earlier ones, each from its own `register.ts`: screens to which the lists, chats and pages lead,
 * and what they ask of them. What nobody has provided yet is not offered.
 */
import type { Dictionary } from '@/i18n/en';

interface Provided {
  /** Asks for what a call needs, then opens it. Rejects when it can't be placed. */
  placeCall(conv: string, video: boolean, name: string, t: Dictionary): Promise<unknown>;
  /** For whoever shows a chat: a call from there then starts without delay. */
  warmCalls(): void;
  /** `on`: this person has a shop. */
  myBusiness(uid: string): Promise<{ on?: boolean }>;
  myCommunities(): Promise<readonly unknown[]>;
  /** Null: none yet. */
  myWallet(): Promise<unknown>;
}

export const provided: Partial<Provided> = {};
const screens = new Set<string>();

/** `to`: names of routes, such as "/contacts" or "/contact/[id]". */
export function provide({ to = [], ...parts }: Partial<Provided> & { to?: readonly `/${string}`[] }): void {
  for (const route of to) screens.add(route);
  Object.assign(provided, parts);
}

export const leadsTo = (route: string): boolean => screens.has(route);

/** Where a chat begins: among the contacts, or by the number of somebody. */
export const newChatPage = () => ['/contacts', '/new-chat'].find(leadsTo);
