import type { Href } from 'expo-router';
import { parsePayLink } from '@/features/wallet';
import { parseLink } from '@/foundation/links/links';
import { parseLinkQr } from '@/session/linkProtocol';

/** The screen for a scanned or typed code. Undefined if it isn't a code of this app. */
export function screenOf(text: string): Href | undefined {
  const qr = text.trim();
  if (parseLinkQr(qr)) return { pathname: '/link-device', params: { qr } };
  const payee = parsePayLink(qr);
  if (payee) return { pathname: '/pay-confirm', params: { code: payee } };
  const link = parseLink(qr);
  switch (link?.kind) {
    case 'join':
      return { pathname: '/join/[code]', params: { code: link.code } };
    case 'shop':
      return { pathname: '/shop/[id]', params: { id: link.id, ...(link.product && { p: link.product }) } };
    case 'channel':
      return { pathname: '/channel/[id]', params: { id: link.id } };
    case 'person':
      return { pathname: '/u/[phone]', params: { phone: link.phone } };
    case undefined:
      return undefined;
  }
}
