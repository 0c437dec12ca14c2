/*
 * Runs list commands on small documents built in memory and compares the markers that come out
 * with those expected. Most tests open a session, select paragraphs, run commands and then parse
 * the saved bytes again, so that they judge what the file says and not just the state of the
 * session. Others read the session's model directly after an edit record. Undo is tested along the
 * way, since a list edit touches several parts of the package at once.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { insertBreak } from '#docx/edit/sections/breaks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { applyStyle } from '#docx/edit/styles/apply-style.ts';
import { updateStyle } from '#docx/edit/styles/edit-style.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { layoutDocument } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { chooseList, continueList, setListLevel } from './choose-list.ts';
import { listLevels } from './list-definition.ts';
import { listLooks } from './list-looks.ts';
import { listOf } from './paragraph-list.ts';
import { choosePictureBullet } from './picture-bullet.ts';
import { numberHeadings } from './styled-levels.ts';
import { restartList, toggleList } from './toggle-list.ts';
import { listFromMarker } from './typed-marker.ts';

/**
 * The `!` makes a misspelt id fail as soon as the command uses the look.
 */
const look = (id: string) => chooseList(listLooks.find(each => each.id === id)!);
/**
 * Ends at offset 1, which is the end of the one-letter paragraphs used here.
 */
const over = (from: number, to: number): WordSelection => ({
  anchor: { paragraph: from, offset: 0 },
  focus: { paragraph: to, offset: 1 },
});

/** The labels that pages show in front of five paragraphs, after each step is done at its selection. */
function labels(...steps: readonly (readonly [WordSelection, WordCommand])[]): string {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>x</w:t></w:r></w:p>'.repeat(5))));
  for (const [selection, command] of steps) {
    session.select(selection);
    // Each step has to report a change, so a command that does nothing fails here and not later
    // through a puzzling label.
    assert.ok(session.run('List', command));
  }
  // Saved and parsed anew, so the labels depend on what was written to the package.
  const { blocks } = parseDocx(session.document.package.toBytesView());
  // A block without a marker gives an empty string and keeps its place, which shows as two spaces
  // in a row in the joined result.
  const markers = blocks.map(block =>
    block.kind === 'paragraph' ? (block.runs.find(run => run.numberingMarker)?.text.trim() ?? '') : '',
  );
  // Undoes until nothing is left. The file began without a numbering part, so that part has to be
  // gone again afterwards.
  while (session.undo());
  assert.equal(session.document.package.has('word/numbering.xml'), false);
  return markers.join(' ').trim();
}

test('lists of every kind start, continue, restart and change level', () => {
  const all = over(0, 4);
  const number = [all, toggleList('number')] as const;
  assert.equal(labels(number), '1. 2. 3. 4. 5.');
  assert.equal(labels([all, look('letterBracket')]), 'a) b) c) d) e)');
  // A caret in one item is enough to change the look of the whole list.
  assert.equal(labels(number, [caretAt(1, 0), look('upperRoman')]), 'I. II. III. IV. V.');
  // Items 2 and 3 take the second level, lettered in this look, and the outer count goes on after
  // them with 2.
  assert.equal(labels(number, [over(1, 2), setListLevel(1)]), '1. a. b. 2. 3.');
  assert.equal(labels([all, look('outline')], [over(1, 2), setListLevel(1)]), '1. 1.1. 1.2. 2. 3.');
  assert.equal(labels(number, [caretAt(2, 0), restartList()]), '1. 2. 1. 2. 3.');
  assert.equal(labels(number, [caretAt(2, 0), restartList(7)]), '1. 2. 7. 8. 9.');
  // Continuing at the fourth paragraph joins it and the fifth to the first list, which had reached
  // 2. The restarted list keeps only the third paragraph.
  assert.equal(
    labels(number, [caretAt(2, 0), restartList()], [caretAt(3, 0), continueList]),
    '1. 2. 1. 3. 4.',
  );
  const letters = [over(0, 1), look('upperLetter')] as const;
  const below = [over(3, 4), toggleList('number')] as const;
  // The third paragraph is in no list, hence the gap. The numbers below it start at 1, as their
  // format differs from the letters above.
  assert.equal(labels(letters, below), 'A. B.  1. 2.');
  // Continuing takes over the look as well as the count: 1. and 2. become C. and D.
  assert.equal(labels(letters, below, [caretAt(3, 0), continueList]), 'A. B.  C. D.');
  // The break adds a block without a marker, so six blocks come out, and the count runs on past
  // it.
  for (const type of ['page', 'column'] as const)
    assert.equal(labels(number, [caretAt(2, 0), insertBreak(type)]), '1. 2.  3. 4. 5.');
  assert.equal(labels([all, look('dash')]), '– – – – –');
  const nested = [over(1, 2), setListLevel(1)] as const;
  // With the caret in a nested item, only the look of that level changes; the outer level keeps
  // its own, and the line after this one shows the reverse.
  assert.equal(labels(number, nested, [caretAt(2, 0), look('upperRoman')]), '1. I. II. 2. 3.');
  assert.equal(labels(number, nested, [caretAt(0, 0), look('upperRoman')]), 'I. a. b. II. III.');
  assert.equal(labels(number, nested, [over(1, 2), look('upperRoman')]), '1. I. II. 2. 3.');
  assert.equal(labels(number, nested, [over(1, 2), look('dash')]), '1. – – 2. 3.');
  // Going from numbers to a bullet at a caret changes that paragraph alone. The others stay one
  // list and count on with 3.
  assert.equal(labels(number, [caretAt(2, 0), look('dash')]), '1. 2. – 3. 4.');
  assert.equal(labels([all, look('dash')], [caretAt(2, 0), look('upperRoman')]), '– – I. – –');
  // A restart parts the list in two, so a look chosen in one part must leave the other as it is.
  const parted = [caretAt(2, 0), restartList()] as const;
  assert.equal(labels(number, parted, [caretAt(3, 0), look('upperRoman')]), '1. 2. I. II. III.');
  assert.equal(labels(number, parted, [caretAt(0, 0), look('upperRoman')]), 'I. II. 1. 2. 3.');
});

test('headings are numbered by their level, all at once or after one of them', () => {
  const heading = (level: number) =>
    `<w:p><w:pPr><w:pStyle w:val="Heading${level}"/></w:pPr><w:r><w:t>x</w:t></w:r></w:p>`;
  // Five headings of levels 1, 2, 2, 1 and 3. The result has one entry for each, with an empty
  // string where a heading has no number.
  const numbered = (selection: WordSelection, ...steps: readonly WordCommand[]) => {
    const session = new WordEditorSession(parseDocx(wordFile([1, 2, 2, 1, 3].map(heading).join(''))));
    session.run('Heading', applyStyle('Heading1'));
    session.select(selection);
    for (const step of steps) session.run('List', step);
    return parseDocx(session.document.package.toBytesView()).blocks.map(
      block => block.kind === 'paragraph' && (block.listMarker ?? ''),
    );
  };
  const plain = listLooks.find(({ id }) => id === 'outlinePlain')!;
  // The last heading skips a level: it follows the second first-level heading directly, and the
  // missing second level counts as 1, giving 2.1.1.
  assert.deepEqual(numbered(caretAt(1, 0), numberHeadings(plain)), ['1', '1.1', '1.2', '2', '2.1.1']);
  // Only the first heading is made a list item. Updating the style from it then numbers the other
  // Heading1 paragraph too, while levels 2 and 3 stay without numbers.
  assert.deepEqual(numbered(caretAt(0, 0), toggleList('number'), updateStyle('Heading1')), [
    '1.',
    '',
    '',
    '2.',
    '',
  ]);
});

test('a marker typed at the beginning becomes a list item, and one undo brings it back', () => {
  // Types the lines one after another, each in its own paragraph, and tries to make a list after
  // each. The text of the last paragraph is returned: a marker followed by a tab means that it
  // became an item, one followed by a space that it stayed typed text.
  const typed = (marker: string, above = '') => {
    const lines = [...above.split(' '), marker];
    const session = new WordEditorSession(parseDocx(wordFile('<w:p/>'.repeat(lines.length))));
    for (const [paragraph, text] of lines.entries()) {
      session.select(caretAt(paragraph, 0));
      // The space is typed along with the marker, as the command runs on a line that already ends
      // in one.
      if (text) session.run('Typing', replaceSelection(`${text} `));
      const before = session.document;
      // A falsy result means that the marker was not taken, so there is no step to undo.
      if (!session.run('List', listFromMarker)) continue;
      session.undo();
      // Compares identity: one undo has to give back the very document from before, with the typed
      // text still in it.
      assert.equal(session.document, before);
      session.redo();
    }
    const { blocks } = parseDocx(session.document.package.toBytesView());
    const last = blocks.at(-1);
    return last?.kind === 'paragraph' ? last.runs.map(run => run.text).join('') : undefined;
  };
  // The third entry holds the lines above. A letter or Roman number counts as a marker if it
  // begins a list or follows on from one: `B.` works after `A.` even with another list between
  // them, while `C.` straight after `A.` and a lone `J.` stay text. So do a year and a bracket
  // that is never closed.
  const cases: [string, string, string?][] = [
    ['1.', '1.\t'],
    ['(4)', '(4)\t'],
    ['a)', 'a)\t'],
    ['*', '•\t'],
    ['-', '–\t'],
    ['2.', '2.\t', '1.'],
    ['J.', 'J. '],
    ['B.', 'B.\t', 'A. 1. 2.'],
    ['C.', 'C. ', 'A.'],
    ['II.', 'II.\t', 'I.'],
    ['1986.', '1986. '],
    ['(1.', '(1. '],
  ];
  for (const [marker, wanted, above] of cases) assert.equal(typed(marker, above), wanted, marker);
});

test('a list stays the same list when its levels change, and pictures can stand as bullets', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>x</w:t></w:r></w:p>'.repeat(3))));
  session.select(over(0, 2));
  session.run('List', toggleList('number'));
  session.select(caretAt(1, 0));
  // A negative hanging indent stands for a first line that is set further in. It is stored as such
  // and has to come back from `readLevel` as -10.
  const levels = [{ format: 'upperRoman', text: '%1)', left: 50, hanging: -10 }];
  session.run('List', chooseList({ id: '', label: '', sample: '', levels }));
  // Looks at the third paragraph, though the caret was in the second: the new levels must reach
  // the whole list under its old `numId`.
  const own = listOf(session.document, session.document.paragraphs[2]!.node)!;
  assert.equal(own.numId, '1');
  const [first] = listLevels(session.document, own.numId)!;
  assert.deepEqual([first!.text, first!.left, first!.hanging], ['%1)', 50, -10]);
  session.select(over(0, 2));
  const bytes = Uint8Array.from(atob(dot), letter => letter.charCodeAt(0));
  session.run('List', choosePictureBullet({ bytes, type: 'image/png', width: 1, height: 1 }));
  const [page] = layoutDocument(parseDocx(session.document.package.toBytesView()), simpleMeasurer);
  // One image for each of the three paragraphs, counted in the laid-out page and not in the
  // markup.
  assert.equal(page!.primitives.filter(({ kind }) => kind === 'image').length, 3);
});

const dot =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

test('a numbered heading becomes the next one on another level, and an item is set as its style says', () => {
  // The indents tell where a paragraph gets its own from: 900 here is 45 points from the level,
  // against 400 or 20 points from the style.
  const level = (at: number) =>
    `<w:lvl w:ilvl="${at}"><w:pStyle w:val="H${at}"/><w:lvlText w:val="%${at + 1}"/><w:pPr><w:ind w:left="900"/></w:pPr></w:lvl>`;
  const style = (at: number) =>
    `<w:style w:type="paragraph" w:styleId="H${at}"><w:name w:val="H${at}"/><w:pPr><w:numPr><w:ilvl w:val="${at}"/><w:numId w:val="1"/></w:numPr><w:ind w:left="400"/></w:pPr></w:style>`;
  // The list has three levels that name H0, H1 and H2, but only H0 and H1 exist as styles.
  const file = wordFile('<w:p><w:pPr><w:pStyle w:val="H0"/></w:pPr><w:r><w:t>a</w:t></w:r></w:p>', {
    'word/styles.xml': `<w:styles ${wordNamespaces}>${style(0)}${style(1)}</w:styles>`,
    'word/numbering.xml': `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0">${[0, 1, 2].map(level).join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
    'word/_rels/document.xml.rels': relationships({
      rId1: ['styles', 'styles.xml'],
      rId2: ['numbering', 'numbering.xml'],
    }),
  });
  const session = new WordEditorSession(parseDocx(file));
  // The first step in gives H1, whose style already says level 1, so no `numPr` is kept and the
  // style's 20 points apply. The second finds no style H2, so the paragraph keeps H1, states level
  // 2 itself and gets the level's 45 points. The two steps out go back the same way.
  const told = (['in', 'in', 'out', 'out'] as const).map(to => {
    runRecord(session, { op: 'move_list_level', paragraph: 0, to });
    const [item] = session.document.model.blocks;
    return item!.kind === 'paragraph' && [item!.style.styleId, item!.style.left];
  });
  // The third level has no style of its own here.
  assert.deepEqual(told, [
    ['H1', 20],
    ['H1', 45],
    ['H1', 20],
    ['H0', 20],
  ]);
});

test('a style that is chosen for a level numbers all its paragraphs, until another one takes its place', () => {
  const p = (style: string) =>
    `<w:p><w:pPr><w:pStyle w:val="${style}"/></w:pPr><w:r><w:t>x</w:t></w:r></w:p>`;
  const style = (id: string) =>
    `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${id}"/></w:style>`;
  // Four paragraphs: one empty and without a style, then A, B and A. The edits are made at the
  // first.
  const session = new WordEditorSession(
    parseDocx(
      wordFile(`<w:p/>${p('A')}${p('B')}${p('A')}`, {
        'word/styles.xml': `<w:styles ${wordNamespaces}>${style('A')}${style('B')}</w:styles>`,
        'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
      }),
    ),
  );
  const numbered = (style: string) => {
    const levels = [{ format: 'upperLetter', text: 'App %1', style }];
    // Goes through the edit record, so the check of a person's own look is covered as well.
    runRecord(session, { op: 'choose_list', paragraph: 0, look: { levels, isOutline: true } });
    return session.document.model.blocks.map(block => block.kind === 'paragraph' && block.listMarker);
  };
  const styleHere = () => {
    const [first] = session.document.model.blocks;
    return first?.kind === 'paragraph' && first.style.styleId;
  };
  // The first paragraph takes style A, and both later A paragraphs are numbered with it, though
  // they weren't selected.
  assert.deepEqual(numbered('A'), ['App A', 'App B', undefined, 'App C']);
  assert.equal(styleHere(), 'A');
  // Once B has the level, style A loses its numbering: the first paragraph turns into B, the B
  // paragraph counts on from it, and the two A paragraphs have no marker.
  assert.deepEqual(numbered('B'), ['App A', undefined, 'App B', undefined]);
  assert.equal(styleHere(), 'B');
  assert.deepEqual(numbered(''), ['App A', undefined, undefined, undefined]);
});
