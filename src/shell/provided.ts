/**
 * What earlier features ask of later ones, which they can't import. Each is filled in from a `register.ts`, so a test of one
 * feature alone goes without.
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
export const provide = (parts: Partial<Provided>): void => void Object.assign(provided, parts);
