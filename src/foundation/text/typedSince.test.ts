import { typedSince } from './typedSince';

test.each([
  ['The fish is here ', 'The fish is here ', ''],
  ['The fish is here', 'The fish is here\nCome before noon', 'Come before noon'],
  ['The fish is here', 'The fresh fish is here', 'The fresh fish is here'],
  ['The fish is here', '', ''],
])('After sending, a field keeps only what the user typed since then', (sent, now, left) => {
  expect(typedSince(now, sent)).toBe(left);
});
