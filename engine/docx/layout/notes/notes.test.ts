/*
 * Builds small documents as WordprocessingML strings, lays them out and compares where their text
 * and notes end up. `withNotes` hands a body and its footnotes to `pagesOf`; `shown` then gives
 * one string for a page, its lines in order and those of notes behind `note:`, while `places`
 * gives coordinates, which tell columns apart. Lines are 10 points high here, so expected breaks
 * are sums of line heights and separators.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import {
  lines,
  margins,
  pagesOf,
  paragraph,
  part,
  run,
  shown,
  size,
} from '#test-support/documents/small-pages.ts';

const mark = (id: number, kind = 'foot') => `<w:r><w:${kind}noteReference w:id="${id}"/></w:r>`;
const marked = (id: number, kind?: string) => `<w:p>${run('x')}${mark(id, kind)}</w:p>`;
/**
 * Without widow control a paragraph may break after any line, so height alone decides: `b1` may
 * stand alone at a page's foot.
 */
const plain = '<w:widowControl w:val="0"/>';

const notesPart = (kind: string, texts: readonly string[], more = '') => {
  // Ids count from 1 in the order of `texts`, and the ids given to `mark` rely on that; notes in
  // `more` need other ids.
  const notes = texts.map((text, index) => `<w:${kind} w:id="${index + 1}">${text}</w:${kind}>`);
  return part(`${kind}s`, more + notes.join(''));
};

/** The separator takes 12 of the 100 points that a page has. */
const withNotes = (body: string, notes: readonly string[], options = ''): WordPages =>
  pagesOf(body, `<w:sectPr>${options}${size}${margins(200)}</w:sectPr>`, {
    footnotes: notesPart('footnote', notes),
  });

test('notes stand below the text that refers to them, and go on overleaf', () => {
  const cases: [string, WordPages, string[]][] = [
    [
      'as high as they are',
      withNotes(lines('a', 4) + marked(1) + lines('b', 9, plain), [lines('n', 2)]),
      ['a1 a2 a3 a4 x1 b1 note:n1 note:n2', 'b2 b3 b4 b5 b6 b7 b8 b9'],
    ],
    [
      'before further lines of the same paragraph',
      withNotes(lines('a', 9, plain).replace('</w:pPr>', `</w:pPr>${run('x')}${mark(1)}`), [lines('n', 3)]),
      ['x1a1 a2 a3 a4 a5 note:n1 note:n2 note:n3', 'a6 a7 a8 a9'],
    ],
    [
      'in parts',
      withNotes(lines('a', 4) + marked(1) + paragraph('z'), [lines('n', 6, plain)]),
      ['a1 a2 a3 a4 x1 note:n1 note:n2 note:n3', 'z note:n4 note:n5 note:n6'],
    ],
    [
      'of lines that a heading is kept with',
      withNotes(lines('a', 6) + lines('h', 1, '<w:keepNext/>') + marked(1), [lines('n', 1)]),
      ['a1 a2 a3 a4 a5 a6', 'h1 x1 note:n1'],
    ],
    [
      'longer than a page, with room for some text above',
      withNotes(marked(1) + lines('z', 3, plain), [lines('n', 16, plain)]),
      [
        'x1 note:n1 note:n2 note:n3 note:n4 note:n5 note:n6 note:n7',
        'z1 z2 note:n8 note:n9 note:n10 note:n11 note:n12 note:n13',
        'z3 note:n14 note:n15 note:n16',
      ],
    ],
  ];
  for (const [name, pages, expected] of cases) assert.deepEqual(shown(pages), expected, name);
});

test('a row ends above the marks whose notes have no room below it', () => {
  const table = (...rows: string[]) =>
    `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${rows.map(row => `<w:tr>${row}</w:tr>`).join('')}</w:tbl>`;
  const cell = (text: string) => `<w:tc>${text}</w:tc>`;
  assert.deepEqual(
    shown(withNotes(table(cell(marked(1))) + paragraph('z') + paragraph('y'), [lines('n', 1)])),
    ['x1 z y note:n1'],
  );
  const row = cell(lines('a', 6, plain) + marked(1) + paragraph('b'));
  assert.deepEqual(shown(withNotes(table(row) + paragraph('z'), [lines('n', 3)])), [
    'a1 a2 a3 a4 a5 a6',
    'x1 b z note:n1 note:n2 note:n3',
  ]);
  // A table that floats beside the text still has to bring the notes of its marks to the page.
  const beside = `<w:tbl><w:tblPr><w:tblpPr w:vertAnchor="text" w:horzAnchor="margin"/></w:tblPr><w:tblGrid><w:gridCol w:w="400"/></w:tblGrid><w:tr>${cell(marked(1))}</w:tr></w:tbl>`;
  assert.deepEqual(shown(withNotes(beside + paragraph('z'), [lines('n', 1)])), ['x1 z note:n1']);
  // The heading row shows again overleaf, mark included, but its note must not: `footnoteKeysIn`
  // passes over repeated frames.
  const heading = `<w:trPr><w:tblHeader/></w:trPr>${cell(marked(1))}`;
  assert.deepEqual(shown(withNotes(table(heading, cell(lines('a', 9, plain))), [lines('n', 1)])), [
    'x1 a1 a2 a3 a4 a5 a6 note:n1',
    'x1 a7 a8 a9',
  ]);
});

test('numbers begin anew on each page where the section says so', () => {
  const numbered = `<w:p><w:r><w:footnoteRef/></w:r>${run('n')}</w:p>`;
  const anew = '<w:footnotePr><w:numFmt w:val="upperLetter"/><w:numRestart w:val="eachPage"/></w:footnotePr>';
  // The third mark lands on the second page and is A again, both in the text and where
  // `footnoteRef` stands in its note.
  const text = marked(1) + marked(2) + lines('a', 8) + marked(3);
  assert.deepEqual(shown(withNotes(text, [numbered, numbered, numbered], anew)), [
    'xA xB a1 a2 a3 a4 note:An note:Bn',
    'a5 a6 a7 a8 xA note:An',
  ]);
});

/** Where each note begins on the first page. */
const places = (pages: WordPages) =>
  pageLines(pages.page(0)).flatMap(({ placed, story, x, y }) => {
    const text = placed.line.runs.map(piece => piece.text).join('');
    return story?.kind === 'note' ? [`${text} ${Math.round(x)} ${Math.round(y)}`] : [];
  });

test('notes stand below the column of their mark, or in columns of their own', () => {
  const two = '<w:cols w:num="2" w:space="0"/>';
  const own = (count: number) =>
    `<w15:footnoteColumns xmlns:w15="http://schemas.microsoft.com/office/word/2012/wordml" w15:val="${count}"/>`;
  const notes = ['n', 'm'].map(text => paragraph(text));
  const column = (name: string) => [1, 2, 3, 4, 5, 6].map(at => paragraph(name + at)).join('');
  const text = marked(1) + column('a') + column('b') + marked(2);
  assert.deepEqual(places(withNotes(text, notes, two)), ['n 10 100', 'm 60 100']);
  const short = marked(1) + column('a') + marked(2);
  // Notes with a column count of their own leave the text's columns: `m` stands at the left margin
  // below `n`, though its mark is in the second column.
  assert.deepEqual(places(withNotes(short, notes, two + own(1))), ['n 10 90', 'm 10 100']);
  assert.deepEqual(places(withNotes(text, notes, own(2))), ['n 10 100']);
  // The body is 100 points wide; less the usual gap of 36, two columns of 32 remain, so the second
  // begins at 10 + 32 + 36 = 78.
  assert.deepEqual(places(withNotes(marked(1) + marked(2), notes, own(2))), ['n 10 100', 'm 78 100']);
  // The first column has to end earlier because of a mark in the second one.
  const late = column('a') + paragraph('a7') + paragraph('a8') + marked(1);
  // The note needs 42 points across both columns, which leaves 58, or five lines, to each. The
  // first column could hold `a6` to `a8` as well until the mark turns up in the second, so the
  // page has to be tried again with that room reserved.
  assert.deepEqual(shown(withNotes(late, [lines('n', 3)], two + own(1))), [
    'a1 a2 a3 a4 a5 a6 a7 a8 x1 note:n1 note:n2 note:n3',
  ]);
});

test('endnotes stand behind their section or the document, and say where they go on', () => {
  const special = (type: string, id: number, text: string) =>
    `<w:endnote w:type="${type}" w:id="${id}">${text}</w:endnote>`;
  const more =
    special('separator', -1, `<w:p><w:r><w:separator/></w:r></w:p>`) +
    special('continuationSeparator', 0, `<w:p>${run('more')}</w:p>`) +
    special('continuationNotice', 3, `<w:p>${run('on')}</w:p>`);
  const endnotes = notesPart('endnote', [lines('n', 5, plain), paragraph('m')], more);
  const body = (first: string) =>
    `${lines('a', 3)}<w:p><w:pPr><w:sectPr>${size}${margins(200)}</w:sectPr></w:pPr>${run('x')}${mark(1, 'end')}</w:p>${first}`;
  const last = `<w:sectPr>${size}${margins(200)}</w:sectPr>`;
  const settings = part('settings', '<w:endnotePr><w:pos w:val="sectEnd"/></w:endnotePr>');
  const text = body(lines('b', 2) + marked(2, 'end'));
  assert.deepEqual(shown(pagesOf(text, last, { endnotes, settings })), [
    'a1 a2 a3 xi note: note:n1 note:n2 note:n3 note:n4 note:n5',
    'b1 b2 xii note: note:m',
  ]);
  const long = body(lines('b', 5) + marked(2, 'end'));
  // On the second page six lines, the separator, two note lines and the notice fill exactly 100
  // points. The notice takes its line from the notes, so `n3` goes on overleaf below the
  // continuation separator.
  assert.deepEqual(shown(pagesOf(long, last, { endnotes })), [
    'a1 a2 a3 xi',
    'b1 b2 b3 b4 b5 xii note: note:n1 note:n2 note:on',
    'note:more note:n3 note:n4 note:n5 note:m',
  ]);
  // A note without a mark is left out and takes no number, so the second endnote is i here.
  const unmarked = `${lines('b', 2)}${marked(2, 'end')}`;
  assert.deepEqual(shown(pagesOf(unmarked, last, { endnotes })), ['b1 b2 xi note: note:m']);
});
