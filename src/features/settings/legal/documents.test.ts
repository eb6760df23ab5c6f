/*
 * Checks that the English and French legal documents stay parallel and that their placeholders can
 * be filled. The first test runs once per id in LEGAL_IDS, compares the two languages through
 * shapeOf, then fills the text of both with fillLegal. The second pins down how fillLegal treats
 * missing, unknown and differently cased names, and how legalDoc answers an id that is not a
 * document.
 */
import { LEGAL, legalDoc } from './documents';
import { fillLegal } from './fillLegal';
import { LEGAL_IDS, type LegalDoc } from './types';

/**
 * With the g flag, match returns every placeholder in order of appearance, or null when there is
 * none, so shapeOf also notices a placeholder that was moved, repeated or dropped within a
 * section.
 */
const PLACES = /\{[^}]*\}/g;

/** The parts that translations must share: section numbers, paragraph counts and placeholders. */
const shapeOf = ({ intro, sections }: LegalDoc) => [
  intro.match(PLACES),
  ...sections.map(({ h, p }) => [h.split(' ')[0], p.length, p.join().match(PLACES)]),
];

// The id fills the %s, so a failure names the document concerned.
test.each(LEGAL_IDS)('The document "%s" is complete and has the same structure in both languages', (id) => {
  const { en, fr } = { en: LEGAL.en[id], fr: LEGAL.fr[id] };
  // Only the first word of a heading is compared, such as "3.", because the rest is translated.
  // Splitting or merging a paragraph in one language alone fails here.
  expect(shapeOf(fr)).toEqual(shapeOf(en));
  // English headings must count up from 1 without gaps: headings 1, 2, 4 give [1, 2, 4] against
  // [1, 2, 3] and fail. French needs no check of its own, since its numbers were just found equal.
  expect(en.sections.map(({ h }) => Number.parseInt(h, 10))).toEqual(en.sections.map((_, at) => at + 1));
  // Intros and paragraphs of both languages are joined into one text; titles and headings are left
  // out.
  const text = [en, fr].flatMap(({ intro, sections }) => [intro, ...sections.flatMap(({ p }) => p)]).join('\n');
  // A misspelt placeholder stays in braces and fails here. A detail without a value passes,
  // because its marker uses square brackets.
  expect(fillLegal(text, 'en')).not.toMatch(PLACES);
});

test('A missing detail is marked as missing, in the language of the document', () => {
  // COMPANY has no value and becomes the French marker, the two known values are put in, and the
  // lower-case and unknown names stay as they were.
  expect(fillLegal('{COMPANY}, {RELEASE_DAYS}, {RETENTION_DELETE}, {company}, {OTHER}', 'fr')).toBe(
    '[à compléter], 7, 30 jours, {company}, {OTHER}',
  );
  // A language other than French gets the English marker and the English unit.
  expect(fillLegal('{COURT} {RETENTION_DELETE}', 'de')).toBe('[to be completed] 30 days');
  // Every plain object inherits "constructor", so indexing by the raw id would return a function.
  // Looking the id up in LEGAL_IDS first gives undefined instead.
  expect(legalDoc('en', 'constructor')).toBeUndefined();
});
