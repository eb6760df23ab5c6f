import { sizeLabel } from '@/media/labels';
import { percent } from './units';

const SIZES = [0, 1023, 1536, 1_048_576, 1_572_864];

test.each([
  ['en', '1.5%', ['', '1023 B', '2 KB', '1.0 MB', '1.5 MB']],
  ['fr', '1,5 %', ['', '1023 o', '2 Ko', '1,0 Mo', '1,5 Mo']],
  ['ru', '1,5 %', ['', '1023 Б', '2 КБ', '1,0 МБ', '1,5 МБ']],
  ['sw', '1.5%', ['', 'B 1023', 'KB 2', 'MB 1.0', 'MB 1.5']],
  ['tr', '%1,5', ['', '1023 B', '2 KB', '1,0 MB', '1,5 MB']],
])('percentages and file sizes are written as in "%s"', (lang, share, sizes) => {
  expect(percent(1.5, lang).replace(/\s/g, ' ')).toBe(share);
  expect(SIZES.map((bytes) => sizeLabel(bytes, lang))).toEqual(sizes);
});
