import { keyValue } from '@/platform/keyValue';

const STORED = 'ruzuvavi.bubbles';

test('a colour chosen while the stored ones load is kept, and unknown stored colours are ignored', async () => {
  const chats = { awa: 'teal', blaise: 'a colour of old', group: 7, shop: 'toString' };
  await keyValue.setItem(STORED, JSON.stringify({ default: 'a colour of old', chats }));
  const { BUBBLE_COLORS, bubbleColorFor, setBubbleColor } =
    require('./bubbleColours') as typeof import('./bubbleColours');
  const [ruzu, forest, blue, , teal] = BUBBLE_COLORS;
  await Promise.all([setBubbleColor(blue!, 'blaise'), setBubbleColor('#123456')]);
  expect(['awa', 'blaise', 'group', 'shop', undefined].map(bubbleColorFor)).toEqual([teal, blue, ruzu, ruzu, ruzu]);

  await setBubbleColor(forest!);
  await setBubbleColor(null, 'awa');
  expect(['awa', 'blaise'].map(bubbleColorFor)).toEqual([forest, blue]);
  expect(JSON.parse((await keyValue.getItem(STORED))!)).toEqual({ default: 'forest', chats: { blaise: 'blue' } });
});
