import { initialOf } from './initialOf';

test('an initial is one whole character', () => {
  expect(['  amina', '🦁 Leo', '  '].map(initialOf)).toEqual(['A', '🦁', '?']);
});
