import { fromByteArray, toByteArray } from 'react-native-quick-base64';

export const encodeBase64 = (bytes: Uint8Array): string => (bytes.length === 0 ? '' : fromByteArray(bytes));

export const decodeBase64 = (text: string): Uint8Array => toByteArray(text, true);

/** Sharing memory between results is faster only in the browser. */
export const decodeBase64Shared = decodeBase64;
