import { isolateNumber } from './isolateNumber';

test.each([
  ['+237 6 71 23 45 67', '\u2066+237 6 71 23 45 67\u2069'],
  ['+55 11 96123-4567', '\u2066+55 11 96123-4567\u2069'],
  ['*126#', '\u2066*126#\u2069'],
  ['−1,500 FCFA', '\u2066−1,500 FCFA\u2069'],
  ['+25\u202f000 FCFA', '\u2066+25\u202f000 FCFA\u2069'],
  ['28 s', '\u206628 s\u2069'],
  ['1 h 05', '\u20661 h 05\u2069'],
  // Already has the marks.
  ['\u2066+237\u00a06\u00a071\u2069', '\u2066+237\u00a06\u00a071\u2069'],
  ['Promo 2010', 'Promo 2010'],
  ['375', '375'],
  ['-', '-'],
  ['', ''],
])('only numbers get direction marks: "%s"', (text, shown) => {
  expect(isolateNumber(text)).toBe(shown);
});
