import { parseFormat, plainText } from './richText';

/** Writes each piece with its flags in front, in the order bold, italic, struck, underlined, code. */
const written = (text: string) =>
  parseFormat(text)
    .map(({ text: piece, b, i, s, u, mono }) => {
      const flags = [b && 'b', i && 'i', s && 's', u && 'u', mono && 'code'].filter(Boolean).join('');
      return flags ? `${flags}(${piece})` : piece;
    })
    .join('');

test.each([
  ['a *b* c', 'a b(b) c'],
  ['(*b*) "_i_"!', '(b(b)) "i(i)"!'],
  ['*a _b_*', 'b(a )bi(b)'],
  ['*a _b_ c* ~d~', 'b(a )bi(b)b( c) s(d)'],
  ['__a *b* c__', 'u(a )bu(b)u( c)'],
  // Underlines are parsed first, so no other format reaches across one.
  ['*a __b__ c*', '*a u(b) c*'],
  ['___a___ **b** ~~c~~', 'iu(a) b(b) s(c)'],
  ['_snake_case_ 2*3*4 a_b_c', 'i(snake_case) 2*3*4 a_b_c'],
  ['* a * and *a *', '* a * and *a *'],
  ['*a\nb*', '*a\nb*'],
  ['*a `b* c` d*', '*a code(b* c) d*'],
  ['```*a*\n`b` ``` *c*', 'code(*a*\n`b` ) b(c)'],
  ['``a``', '`code(a)`'],
  ['``````', '``````'],
  ['', ''],
])('%j', (typed, shown) => expect(written(typed)).toBe(shown));

test('copied text loses its formatting markers and keeps its list and quote signs', () => {
  expect(plainText('- *a* `b`\n> __c__')).toBe('- a b\n> c');
});

test('a long text crafted to slow down the parser is parsed to its end', () => {
  const kept = {
    '*a* ': 'a ',
    '`a` ': 'a ',
    '_*a ': '_*a ',
    '__a ': '__a ',
    '~a\n': '~a\n',
    '* _': '* _',
    '```a ': null,
  };
  for (const [piece, left] of Object.entries(kept)) {
    const text = piece.repeat(64_000 / piece.length);
    if (left) expect(plainText(text)).toBe(left.repeat(64_000 / piece.length));
    else expect(plainText(text).length).toBeGreaterThan(0);
  }
  expect(plainText(`${'*_'.repeat(16_000)}a${'_*'.repeat(16_000)}`)).toContain('a');
});
