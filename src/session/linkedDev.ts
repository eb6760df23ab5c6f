/** The id under which the phone lists this device, if it is a linked computer. */
import { keyValue } from '@/platform/keyValue';

export const LINKED_DEV_KEY = 'ruzuvavi.linkedDev';

/** Null on a phone. */
export const linkedDev = (): Promise<string | null> => keyValue.getItem(LINKED_DEV_KEY).catch(() => null);
export const keepLinkedDev = (dev: string) => keyValue.setItem(LINKED_DEV_KEY, dev);
export const forgetLinkedDev = () => keyValue.removeItem(LINKED_DEV_KEY);
