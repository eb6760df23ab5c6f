/** What the name of a file tells, and how it may be written. Names come from other people's devices. */
import type { Message } from '@/messaging/types';
import { textOf } from '../contents';

/** Characters that no file system takes, and those that nobody sees: they can make a program look like a picture. */
const FORBIDDEN = /[\\/:*?"<>|]/g;
const UNSEEN = /[\p{Cc}\u200e\u200f\u202a-\u202e\u2066-\u2069]/gu;

/** Keeps the end, which tells the type. */
export const fileName = (name: string): string => name.replace(UNSEEN, '').replace(FORBIDDEN, '_').trim().slice(-100);

export const nameOf = ({ meta }: Pick<Message, 'meta'>): string => textOf(meta?.name).replace(UNSEEN, '').trim();

/** The part after the last dot; the whole name if it has none. */
export const typeOf = (name: string): string => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

/** Files that install an app or run a program when they are opened. */
const RISKY = new Set(
  'apk xapk exe msi bat cmd com scr sh jar js vbs ps1 lnk html htm svg dmg pkg app deb reg hta'.split(' '),
);

/** Goes by the name under which the file would reach another app; a last dot is dropped there. */
export const isRiskyFile = (name: string): boolean => RISKY.has(typeOf(fileName(name).replace(/[.\s]+$/, '')));
