import { setActiveUid } from '../stores/account';
import { writePref } from '../stores/prefs';
import { rememberLink, takeLink } from './deferredLink';

beforeEach(() => jest.useFakeTimers({ now: 1_800_000_000_000 }));
afterEach(() => jest.useRealTimers());

test('The last accepted link opens once, within half an hour', () => {
  for (const path of [
    '/pay-confirm?code=ABCDEFGHJKLM',
    '/business/catalogue?owner=1&p=2',
    '/share-in',
    '/status/voice',
  ]) {
    rememberLink(path);
    expect(takeLink()).toBe(path);
  }

  rememberLink('/join/abcdef');
  rememberLink('/chat/1');
  for (const path of [
    '/settings',
    '/pay-confirm',
    '/status/privacy',
    '/business/shop',
    '/i/abcdef',
    '/chat',
    'https://elsewhere.example/chat/1',
  ])
    rememberLink(path);
  jest.advanceTimersByTime(1_800_000);
  expect(takeLink()).toBe('/chat/1');
  expect(takeLink()).toBeUndefined();

  rememberLink('/chat/1');
  jest.advanceTimersByTime(1_800_001);
  expect(takeLink()).toBeUndefined();
});

test('A link from before the sign-in opens for whoever signs in, and one of an account only for that account', () => {
  setActiveUid(null);
  rememberLink('/join/abcdef');
  setActiveUid('awa');
  expect(takeLink()).toBe('/join/abcdef');
  rememberLink('/chat/1');
  setActiveUid('bello');
  expect(takeLink()).toBeUndefined();
});

test('A damaged value is dropped', () => {
  for (const value of ['{', 'null', '{"path":"/chat/1"}', '{"path":1,"at":1800000000000}']) {
    writePref('pendingLink', value);
    expect(takeLink()).toBeUndefined();
  }
});
