import { digitsOf } from './digits';

test.each([
  ['1,500', '1500'],
  ['١٬٥٠٠', '1500'],
  ['۱۲۳۴۵۶۷۸۹۰', '1234567890'],
  ['१५०० FCFA', '1500'],
  ['１５００', '1500'],
])('"%s" is typed as %s', (typed, digits) => {
  expect(digitsOf(typed)).toBe(digits);
});
