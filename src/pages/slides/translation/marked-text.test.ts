/*
 * Checks that the look of words survives a translation, first for a single line and then for the
 * speaker's notes. A line of three runs is turned into marked text, and a table of possible
 * answers, tidy and untidy, is read back against that same line. `told` writes the runs of each
 * result as a short string, so that a case can state text, bold and field at once. The notes take
 * the same path through `notesOf`, whose `write` has to turn runs into character offsets again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { NotesFormat, NotesMark } from '#pptx/deck-model/notes.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { markedText, translatedLine } from './marked-text.ts';
import { notesOf } from './other-texts.ts';

const line = (...runs: SlideTextLine['runs']): SlideTextLine => ({
  level: 0,
  runs,
  text: runs.map(run => run.text).join(''),
});
const page = { text: '4', fieldType: 'slidenum' };

const format = (mark: NotesMark): NotesFormat => ({
  marks: [mark],
  bullets: [],
  lineBreaks: [],
  endMarks: [],
});

/** `[4]` is the slide's number, `*bold*` a run of its own. */
const told = ({ runs }: SlideTextLine) =>
  runs.map(({ text, bold, fieldType }) => (fieldType ? `[${text}]` : bold ? `*${text}*` : text)).join('|');

test('words keep their look in another language, wherever they stand there', () => {
  const read = line({ text: 'Read ' }, { text: 'this', bold: true }, page);
  assert.equal(markedText(read), '<0>Read </0><1>this</1><2/>');
  // In the third case the space after `</0>` is dropped, as `Lies ` already ends in one, while `,
  // bitte ` has no mark and joins the bold word before it. In the fifth the answer has lost
  // `<2/>`, and the field comes back at the end. In the last, 7 names no run, so its word joins
  // the one before, and the second `<2/>` is ignored.
  const cases = [
    ['<1>Das</1><0> lesen </0><2/>', '*Das*| lesen |[4]'],
    ['<0>Lies</0> <1>das</1> <2/>', 'Lies |*das *|[4]'],
    ['<0>Lies </0> <1>das</1>, bitte <2/>\n', 'Lies |*das, bitte *|[4]'],
    ['<2/> <0>Lies</0>', '[4]| Lies'],
    ['<0>Lies</0><1>das</1>', 'Lies|*das*|[4]'],
    ['<0>Das lesen</0> jetzt', 'Das lesen jetzt|[4]'],
    ['Das lesen <2/> jetzt', 'Das lesen |[4]| jetzt'],
    ['Das <1>lesen', 'Das lesen|[4]'],
    ['<0>Das</0><7>lesen</7><2/><2/>', 'Daslesen|[4]'],
  ] as const;
  for (const [answer, expected] of cases) {
    const translated = translatedLine(read, answer, 'de-DE');
    assert.equal(told(translated), expected, answer);
    // The field has to be the very same object, while runs of words carry the new language; `told`
    // shows neither.
    assert.ok(translated.runs.every(run => run === page || run.lang === 'de-DE'));
  }
  assert.equal(markedText(line({ text: '12 %' })), undefined);
  assert.equal(markedText(line(page)), undefined);
});

test('bold words of notes stay bold in another language', () => {
  // Marks count from the start of the whole notes: `Now` and its line break take 0 to 3, so `Say`
  // is 4 to 7.
  const notes = { partPath: '', text: 'Now\nSay hello', format: format({ start: 4, end: 7, bold: true }) };
  const [other] = notesOf({ index: 0, notes } as Slide);
  assert.deepEqual(other!.texts, ['Now', '<0>Say</0><1> hello</1>']);
  // The null keeps `Now`, and `Sag` is as long as `Say`, so the mark stays at 4 to 7.
  assert.deepEqual(other!.write([null, '<0>Sag</0><1> hallo</1>'], 'de-DE'), {
    ...{ type: 'slide.notes', slideIndex: 0, text: 'Now\nSag hallo', lang: 'de-DE' },
    ...{ marks: [{ start: 4, end: 7, bold: true }], lineBreaks: [] },
  });
});
