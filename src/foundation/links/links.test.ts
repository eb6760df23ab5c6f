import { SITE } from '../backend/settings';
import {
  channelLink,
  inviteLink,
  parseLink,
  personLink,
  productLink,
  referralLink,
  shopLink,
  usernameLink,
} from './links';

const id = '0B8F4C1E-aaaa-4bbb-8ccc-1234567890AB';
const low = id.toLowerCase();
const letters = 'abcdefghijklmnopqrstuvwxyz';
const host = SITE.replace(/^https?:\/\//, '');

test.each([
  [inviteLink('AbC123'), { kind: 'join', code: 'AbC123' }],
  [channelLink(id), { kind: 'channel', id: low }],
  [shopLink(id), { kind: 'shop', id: low }],
  [productLink(id, id), { kind: 'shop', id: low, product: low }],
  [usernameLink('awa.n'), { kind: 'person', phone: '@awa.n' }],
  [personLink('+237 6 50 00 00 01'), { kind: 'person', phone: '+237650000001' }],
  [referralLink('AbC123'), undefined],

  ['  ruzuvavi://join/AbC123\n', { kind: 'join', code: 'AbC123' }],
  [`https://elsewhere.example/join/${letters}`, { kind: 'join', code: letters.slice(0, 20) }],
  ['ruzuvavi://join/abcde', undefined],
  [letters.slice(0, 12), { kind: 'join', code: letters.slice(0, 12) }],
  [letters.slice(0, 11), undefined],
  [letters.slice(0, 13), undefined],

  [`http://www.${host}/c/${id}?x=1`, { kind: 'channel', id: low }],
  [`${SITE}/c/${id.slice(1)}`, undefined],
  [`${SITE.toUpperCase()}/c/${id}`, undefined],
  // Phones share links to this site, browsers links to their own page. Both read either.
  [`https://ruzuvavi.app/c/${id}`, { kind: 'channel', id: low }],
  [`https://ruzuvavixapp/c/${id}`, undefined],
  [`see ${SITE}/c/${id}`, undefined],

  [`ruzuvavi://shop/${id}?p=${id}`, { kind: 'shop', id: low, product: low }],
  [`${SITE}/s/${id}?p=${id}`, { kind: 'shop', id: low }],
  [`${SITE}/p/${id}`, { kind: 'shop', id: low }],

  ['ruzuvavi://u/+237650000001', { kind: 'person', phone: '+237650000001' }],
  ['ruzuvavi://u/12345', undefined],
  [`ruzuvavi://u/${'1'.repeat(20)}`, { kind: 'person', phone: `+${'1'.repeat(16)}` }],
  ['ruzuvavi://u/@abc', undefined],
  ['ruzuvavi://u/@1abcd', undefined],
  [`ruzuvavi://u/@${letters}${letters}`, { kind: 'person', phone: `@${letters}abcd` }],
  ['', undefined],
])('%s leads to %j', (link, target) => {
  expect(parseLink(link)).toEqual(target);
});
