import en from '@/i18n/en';
import { callSetup, isSetupComplete } from './callSetup';
import { needsCallSetup } from './callSetupOffer';

const READY = { notifications: true, fullScreen: true, overlay: true, battery: true, brand: 'google' };

test.each([
  ['A phone that allows everything is ready', READY, false, { ready: true, offered: false, rows: 4 }],
  [
    'One missing permission makes the set-up incomplete',
    { ...READY, battery: false },
    false,
    { ready: false, offered: true, rows: 4 },
  ],
  [
    'A phone without the overlay permission is ready, too',
    { ...READY, overlay: undefined },
    false,
    { ready: true, offered: false, rows: 3 },
  ],
  [
    'Autostart is unknown until the user confirms it',
    { ...READY, brand: 'oppo' },
    false,
    { ready: false, offered: true, rows: 5 },
  ],
  [
    'Autostart counts as allowed after the user has confirmed it',
    { ...READY, brand: 'oppo' },
    true,
    { ready: true, offered: true, rows: 5 },
  ],
  [
    'Permissions that the phone does not report count as allowed',
    { ...READY, brand: 'xiaomi' },
    true,
    { ready: true, offered: true, rows: 7 },
  ],
  [
    'A refused pop-up permission makes the set-up incomplete',
    { ...READY, brand: 'xiaomi', popup: false },
    true,
    { ready: false, offered: true, rows: 7 },
  ],
])('%s', (_name, status, autostartDone, { ready, offered, rows }) => {
  const items = callSetup(status, autostartDone, en);
  expect([isSetupComplete(items), needsCallSetup(status), items.length]).toEqual([ready, offered, rows]);
});
