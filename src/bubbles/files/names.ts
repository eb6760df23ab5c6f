/** Checks and cleans file names, which come from other people's devices. */
import type { Message } from '@/messaging/types';
import { textOf } from '../contents';

/** Characters that file systems reject, and invisible ones, which can make a program look like a picture. */
const FORBIDDEN = /[\\/:*?"<>|]/g;
const UNSEEN = /[\p{Cc}\u200e\u200f\u202a-\u202e\u2066-\u2069]/gu;

/** Cuts long names at the start, because the end tells the type. */
export const fileName = (name: string): string => name.replace(UNSEEN, '').replace(FORBIDDEN, '_').trim().slice(-100);

export const nameOf = ({ meta }: Pick<Message, 'meta'>): string => textOf(meta?.name).replace(UNSEEN, '').trim();

/** The extension; the whole name if it has no dot. */
export const typeOf = (name: string): string => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

/** Extensions of files that install an app or run a program when they are opened. */
const RISKY = new Set(
  'apk xapk exe msi bat cmd com scr sh jar js vbs ps1 lnk html htm svg dmg pkg app deb reg hta'.split(' '),
);

/** Checks the name as other apps receive it, without trailing dots. */
export const isRiskyFile = (name: string): boolean => RISKY.has(typeOf(fileName(name).replace(/[.\s]+$/, '')));
