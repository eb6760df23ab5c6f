import { typedSince } from './typedSince';

test.each([
  ['The fish is here ', 'The fish is here ', ''],
  ['The fish is here', 'The fish is here\nCome before noon', 'Come before noon'],
  ['The fish is here', 'The fresh fish is here', 'The fresh fish is here'],
  ['The fish is here', '', ''],
])('Of a text that was sent, only what was typed since stays', (sent, now, left) => {
  expect(typedSince(now, sent)).toBe(left);
});
