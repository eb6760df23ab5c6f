import { guessNetwork, parsePhone } from './networks';

test.each([
  ['677123456', '+237677123456', 'mtn'],
  ['+237 6 55-00.00 00', '+237655000000', 'orange'],
  ['237684000000', '+237684000000', 'mtn'],
  ['686000000', '+237686000000', 'orange'],
  ['662000000', '+237662000000', undefined],
  ['٦٧٧١٢٣٤٥٦', '+237677123456', 'mtn'],
  ['+33 6 12 34 56 78', '+33612345678', undefined],
  // A missing or extra digit could turn the number into a foreign one.
  ['67712345', null, undefined],
  ['6771234567', null, undefined],
  ['+23767712345', null, undefined],
  ['0677123456', null, undefined],
  ['+1234567', null, undefined],
  ['', null, undefined],
])('The number "%s" is %s on %s', (typed, number, network) => {
  expect([parsePhone(typed), guessNetwork(typed)]).toEqual([number, network]);
});
