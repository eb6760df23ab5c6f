import en from '@/i18n/en';
import { allIsSet, callSetup } from './callSetup';
import { needsCallSetup } from './callSetupOffer';

const READY = { notifications: true, fullScreen: true, overlay: true, battery: true, brand: 'google' };

test.each([
  ['A phone that allows everything is ready', READY, false, { ready: true, offered: false, rows: 4 }],
  ['One refusal is enough', { ...READY, battery: false }, false, { ready: false, offered: true, rows: 4 }],
  [
    'It need not draw over other apps',
    { ...READY, overlay: undefined },
    false,
    { ready: true, offered: false, rows: 3 },
  ],
  ['Only the owner knows of auto-start', { ...READY, brand: 'oppo' }, false, { ready: false, offered: true, rows: 5 }],
  ['Once they have said so', { ...READY, brand: 'oppo' }, true, { ready: true, offered: true, rows: 5 }],
  ['What the phone does not tell', { ...READY, brand: 'xiaomi' }, true, { ready: true, offered: true, rows: 7 }],
  ['What it refuses', { ...READY, brand: 'xiaomi', popup: false }, true, { ready: false, offered: true, rows: 7 }],
])('%s', (_name, status, autostartDone, { ready, offered, rows }) => {
  const items = callSetup(status, autostartDone, en);
  expect([allIsSet(items), needsCallSetup(status), items.length]).toEqual([ready, offered, rows]);
});
