/*
 * Checks where the caret goes, what a deleting key takes and what gets selected, in texts where a
 * view or a table merge hides something. Each test writes a short body as markup, packs and parses
 * it, and opens an editor session on the result. The moves get that session together with view
 * options, so one document can give different answers under different options. Expected places are
 * paragraph indexes and text offsets; the indexes run through the whole body in order and count
 * paragraphs inside cells as well as hidden ones.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { fieldPromptAt } from '#docx/edit/references/fields/field-ranges.ts';
import { nextCell } from '#docx/edit/tables/commands/rows.ts';
import { deleteTo } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { clickedWord } from './clicked-word.ts';
import { characterMove, deletedByKey } from './moves.ts';
import type { TextView } from './resting-places.ts';

test('arrow keys pass over paragraphs that the view leaves out', () => {
  const hidden = '<w:p><w:pPr><w:rPr><w:vanish/></w:rPr></w:pPr></w:p>';
  // Without a text the cell holds just the hidden paragraph, which makes four paragraphs in all: 0
  // is "a", 1 is hidden between the tables, 2 is hidden but alone in its cell, 3 is hidden at the
  // end.
  const cell = (text: string) =>
    `<w:tbl><w:tr><w:tc>${text && `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`}${text ? '' : hidden}</w:tc></w:tr></w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(cell('a') + hidden + cell('') + hidden)));
  const goes = (from: number, by: 1 | -1, options = {}) => {
    // The caret starts at the edge that the move leaves by, so a single step has to cross into
    // another paragraph.
    const { length: offset } = by > 0 ? session.document.paragraphs[from]!.text : '';
    return characterMove({ session, options }, { paragraph: from, offset }, by).paragraph;
  };
  // The only paragraph of a cell and the last one of the text are there all the same.
  assert.deepEqual([goes(0, 1), goes(2, -1), goes(2, 1)], [2, 0, 3]);
  // Once hidden text is shown, paragraph 1 is a stop like the others, where the same step led to 2
  // before.
  assert.equal(goes(0, 1, { hiddenText: 'shown' }), 1);
});

test('arrow keys and Tab pass over cells that a merge covers', () => {
  const cell = (text: string, merge = '') =>
    `<w:tc><w:tcPr>${merge}</w:tcPr><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
  // Paragraphs 0 to 2 are the first row and 3 to 5 the second; 1 is covered by the cell to its
  // left and 5 by the one above it. Paragraph 6 follows the table.
  const rows = [
    cell('a', '<w:hMerge w:val="restart"/>') +
      cell('', '<w:hMerge/>') +
      cell('b', '<w:vMerge w:val="restart"/>'),
    cell('c') + cell('d') + cell('', '<w:vMerge/>'),
  ];
  const table = `<w:tbl>${rows.map(row => `<w:tr>${row}</w:tr>`).join('')}</w:tbl><w:p/>`;
  const session = new WordEditorSession(parseDocx(wordFile(table)));
  // Offset 1 is the end of a one-letter cell, so the step leaves the cell.
  const next = (paragraph: number) =>
    characterMove({ session, options: {} }, { paragraph, offset: 1 }, 1).paragraph;
  assert.deepEqual([0, 2, 4].map(next), [2, 3, 6]);
  const to = (paragraph: number) => {
    const place = { paragraph, offset: 0 };
    session.select({ anchor: place, focus: place });
    // The command works from the session's selection, which is why the caret is put into the cell
    // first.
    session.run('', nextCell(1));
    return session.selection.focus.paragraph;
  };
  assert.deepEqual([to(0), to(2)], [2, 3]);
});

test('arrow keys pass over rows and paragraphs whose changes the view leaves out', () => {
  const made = 'w:id="1" w:author="Ann"';
  const text = (said: string) => `<w:r><w:t>${said}</w:t></w:r>`;
  const row = (said: string, change: string) =>
    `<w:tr><w:trPr>${change && `<w:${change} ${made}/>`}</w:trPr><w:tc><w:p>${text(said)}</w:p></w:tc></w:tr>`;
  // Both the paragraph's mark and its run are moved away, so nothing of paragraph 1 remains in a
  // view without the old text.
  const moved = `<w:p><w:pPr><w:rPr><w:moveFrom ${made}/></w:rPr></w:pPr><w:moveFrom ${made}>${text('gone')}</w:moveFrom></w:p>`;
  const rows = row('kept', '') + row('old', 'del') + row('new', 'ins');
  const body = `<w:p>${text('one')}</w:p>${moved}<w:p>${text('two')}</w:p><w:tbl>${rows}</w:tbl><w:p/>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const passed = (options: TextView['options']) => {
    const places = [0];
    for (;;) {
      const paragraph = places.at(-1)!;
      const offset = session.document.paragraphs[paragraph]!.text.length;
      const next = characterMove({ session, options }, { paragraph, offset }, 1).paragraph;
      // At the end of the document a move answers the place it started from, which ends the loop.
      if (next === paragraph) return places;
      places.push(next);
    }
  };
  // The final view passes over 1, moved away, and 4, the deleted row; the original one passes over
  // just 5, the inserted row.
  assert.deepEqual(passed({ markup: { view: 'none' } }), [0, 2, 3, 5, 6]);
  assert.deepEqual(passed({ markup: { view: 'original' } }), [0, 1, 2, 3, 4, 6]);
  assert.deepEqual(passed({ markup: { view: 'all', deletionsInBalloons: true } }), [0, 1, 2, 3, 4, 5, 6]);
});

// The deleted paragraph mark makes "ab" and "cd" read as "abcd" here. The end of the first and the
// start of the second are then one spot, and a step across it must still pass a letter: 0:2 goes
// on to 1:1, and 1:0 goes back to 0:1.
test('a paragraph that shows as one with the next is passed through, and keeps its end, letter by letter', () => {
  const gone = '<w:pPr><w:rPr><w:del w:id="1" w:author="Ann"/></w:rPr></w:pPr>';
  const body = `<w:p>${gone}<w:r><w:t>ab</w:t></w:r></w:p><w:p><w:r><w:t>cd</w:t></w:r></w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const view = { session, options: { markup: { view: 'simple' } } } as const;
  const from = (paragraph: number, offset: number, by: 1 | -1) =>
    Object.values(characterMove(view, { paragraph, offset }, by)).join(':');
  assert.deepEqual(
    [from(0, 1, 1), from(0, 2, 1), from(1, 1, -1), from(1, 0, -1)],
    ['0:2', '1:1', '1:0', '0:1'],
  );
  const caret = caretAt(0, 2);
  const taken = deletedByKey(view, caret, 1, 'character');
  // Delete after "b" takes the "c". The range begins at 1:0 instead of at the caret, so the
  // paragraph mark between them stays as it is.
  assert.deepEqual(taken, { from: { paragraph: 1, offset: 0 }, to: { paragraph: 1, offset: 1 } });
});

test("a template's prompt is selected whole, and no other field is", () => {
  // A field without a result gets neither the separating mark nor a result run.
  const field = (code: string, result = '') => {
    const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
    return `${mark('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${result && `${mark('separate')}<w:r><w:t>${result}</w:t></w:r>`}${mark('end')}`;
  };
  const { document } = new WordEditorSession(
    parseDocx(
      wordFile(
        `<w:p><w:r><w:t>To </w:t></w:r>${field('MACROBUTTON NoMacro [Name]')}<w:r><w:t>, page </w:t></w:r>${field('PAGE', '1')}</w:p>`,
      ),
    ),
  );
  const selected = (offset: number) => {
    const found = fieldPromptAt(document, { paragraph: 0, offset });
    return found && [found.anchor.offset, found.focus.offset];
  };
  // "To " fills offsets 0 to 3 and the prompt counts as one character, from 3 to 4, found from
  // either side of it. After the seven characters of ", page " the other field begins at 11.
  assert.deepEqual([2, 3, 4, 5, 11].map(selected), [undefined, [3, 4], [3, 4], undefined, undefined]);
});

test('Backspace and Delete take the letter that one sees, and leave hidden changes', () => {
  const t = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
  const gone = '<w:del w:id="1" w:author="Ann"><w:r><w:delText>struck</w:delText></w:r></w:del>';
  const options = { markup: { view: 'none' } } as const;
  // The struck word lies at offsets 4 to 10 and is hidden. Delete at 4 takes the "d" behind it,
  // and Backspace at 10 the space before it. Backspace by word from 11 stops at 10, so it takes no
  // more than the "d".
  for (const [offset, by, unit, left] of [
    [4, 1, 'character', 'was struckeleted'],
    [10, -1, 'character', 'wasstruckdeleted'],
    [4, 1, 'word', 'was struck'],
    [0, 1, 'word', 'struckdeleted'],
    [11, -1, 'word', 'was struckeleted'],
  ] as const) {
    // Every case deletes something, so each needs a document of its own.
    const session = new WordEditorSession(
      parseDocx(wordFile(`<w:p>${t('was ')}${gone}${t('deleted')}</w:p>`)),
    );
    session.select(caretAt(0, offset));
    const { from, to } = deletedByKey({ session, options }, session.selection, by, unit);
    // The deletion starts at the answered place, not at the caret, since that place may lie on the
    // other side of the hidden text.
    session.run('', deleteTo(to), { on: { anchor: from, focus: from } });
    assert.equal(session.document.paragraphs[0]!.text, left, `${offset} ${by} ${unit}`);
  }
});

test('a double click takes a word, or the whole of a field', () => {
  const text = (said: string) => `<w:r><w:t xml:space="preserve">${said}</w:t></w:r>`;
  const field = `<w:fldSimple w:instr="SKIPIF 1 = 2">${text('«Skip Record If»')}</w:fldSimple>`;
  const { document } = new WordEditorSession(
    parseDocx(wordFile(`<w:p>${text('See ')}${field}${text('soup of the day')}</w:p>`)),
  );
  const taken = (offset: number) => {
    const { anchor, focus } = clickedWord(document, 0, offset);
    return document.paragraphs[0]!.text.slice(anchor.offset, focus.offset);
  };
  // The field's text covers offsets 4 to 20, so 4 and 12 both give the whole of it; 21 lies in
  // "soup" and 26 in "of".
  assert.deepEqual([1, 4, 12, 21, 26].map(taken), [
    'See',
    ...Array(2).fill('«Skip Record If»'),
    'soup',
    'of',
  ]);
});
