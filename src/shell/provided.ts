/**
 * Functions that earlier features need from later ones, which they can't import. Each is set from a `register.ts`, so
 * they are missing in tests of a single feature.
 */
import type { Dictionary } from '@/i18n/en';

interface Provided {
  /** Asks for the permissions that a call needs, then opens the call. Does nothing without access to the microphone. */
  placeCall(conv: string, video: boolean, name: string, t: Dictionary): Promise<unknown>;
  /** Called while a chat is open, so that a call from there starts without delay. */
  warmCalls(): void;
  /** `on`: whether the user has a shop. */
  myBusiness(uid: string): Promise<{ on?: boolean }>;
  myCommunities(): Promise<readonly unknown[]>;
  /** Null if there is none yet. */
  myWallet(): Promise<unknown>;
}

export const provided: Partial<Provided> = {};
export const provide = (parts: Partial<Provided>): void => void Object.assign(provided, parts);
