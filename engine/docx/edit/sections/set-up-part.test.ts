/*
 * Gives a selected part of a text its own columns or paper and checks where sections then end,
 * what each looks like and how pages are numbered. The results are written as short strings in
 * which a bar marks a block that holds a sectPr. Every case parses its document afresh, selects,
 * runs the command once and reads the session again. The first test also compares the selected
 * words before and after, since splitting paragraphs moves their positions.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elements } from '#core/lossless/find.ts';
import { localName } from '#core/lossless/node.ts';
import { ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { setUpPart } from './set-up-part.ts';

/**
 * The selected words without regard to how paragraphs are split. The end is cut before the start
 * because both offsets count from the beginning of the paragraph: in "two" from 1 to 2, "tw" comes
 * first and then "w". Trimming drops the space left by an empty first piece, so a selection from
 * the end of "one" through "two" equals "two" alone.
 */
function selectedText({ document, selection }: WordEditorSession): string {
  const { start, end } = ordered(selection);
  const texts = document.paragraphs.slice(start.paragraph, end.paragraph + 1).map(({ text }) => text);
  texts.push(texts.pop()!.slice(0, end.offset));
  return [texts.shift()!.slice(start.offset), ...texts].join(' ').trim();
}

const place = (paragraph: number, offset: number) => ({ paragraph, offset });

test('a part of the text gets columns or paper of its own, and the rest keeps its pages', () => {
  const p = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
  // The only section counts in small Roman numerals from 5, which shows below whether new sections
  // repeat the start.
  const file = wordFile(
    `${p('one')}${p('two')}${p('three')}<w:sectPr><w:pgNumType w:fmt="lowerRoman" w:start="5"/></w:sectPr>`,
  );
  const landscape = { orientation: 'landscape' } as const;
  const columns = { columns: { count: 2 } };
  // Each paragraph, with a bar where a section ends, and what the sections are like.
  const cases: readonly (readonly [WordSelection, Parameters<typeof setUpPart>, string, string])[] = [
    [{ anchor: place(1, 0), focus: place(2, 0) }, [columns, false], 'one| two| three', '1 2 1'],
    [{ anchor: place(1, 0), focus: place(1, 3) }, [columns, false], 'one| two| three', '1 2 1'],
    [{ anchor: place(0, 3), focus: place(1, 3) }, [columns, false], 'one| two| three', '1 2 1'],
    [{ anchor: place(1, 1), focus: place(1, 2) }, [columns, false], 'one t| w| o three', '1 2 1'],
    [{ anchor: place(0, 0), focus: place(2, 5) }, [columns, false], 'one two three', '2'],
    [{ anchor: place(0, 2), focus: place(2, 2) }, [landscape, false], 'on| e two th| ree', '1 wide 1'],
    [{ anchor: place(1, 0), focus: place(1, 0) }, [landscape, true], 'one| two three', '1 wide'],
  ];
  for (const [selection, setup, texts, sections] of cases) {
    const session = new WordEditorSession(parseDocx(file));
    session.select(selection);
    // Taken before the command, which may split paragraphs and so change both numbers and offsets.
    const selected = selectedText(session);
    session.run('Columns', setUpPart(...setup));
    assert.equal(selectedText(session), selected, 'the same words stay selected');
    const { paragraphs, model } = session.document;
    // The properties that end a section sit in its last paragraph, so the bar follows that text.
    // Selecting only the "w" of "two" gives "t|", "w|" and "o".
    const ends = paragraphs.map(
      ({ node, text }) => text + (JSON.stringify(node).includes('sectPr') ? '|' : ''),
    );
    assert.equal(ends.join(' '), texts);
    // Wide paper is named instead of its columns, so "1 wide 1" is a landscape section between two
    // of one column.
    const looks = model.sections!.map(({ page, columns }) =>
      page.width > page.height ? 'wide' : (columns?.count ?? 1),
    );
    assert.equal(looks.join(' '), sections, texts);
    // Pages are counted on.
    const numbers = model.sections!.map(each => [each.pageNumberFormat, each.pageNumberStart]);
    const [first, ...others] = numbers;
    // Only the first section keeps the start of 5. The others keep the format but no start, or
    // their pages would begin at 5 again.
    assert.deepEqual(first, ['lowerRoman', 5]);
    for (const other of others) assert.deepEqual(other, ['lowerRoman', undefined]);
    // One undo takes back the new sections together with the changed setup.
    session.undo();
    assert.deepEqual(
      session.document.model.sections!.map(each => each.pageNumberStart),
      [5],
    );
  }
});

test('a table gets its landscape page, with the text above it or alone', () => {
  const p = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const table = `<w:tbl><w:tr><w:tc>${p('a')}</w:tc><w:tc>${p('b')}</w:tc></w:tr></w:tbl>`;
  const control = `<w:sdt><w:sdtContent>${p('c')}</w:sdtContent></w:sdt>`;
  // Cells count as paragraphs: with "text" and "caption" before it, the table holds 2 and 3, so a
  // focus at 3 takes in the whole table. A section that ends with a table needs an added paragraph
  // behind it, hence "tbl p|". A section before a table ends in the paragraph above, except in the
  // last case, where another table stands there and a paragraph is added.
  const cases: readonly (readonly [string, WordSelection, string])[] = [
    [
      p('text') + p('caption') + table + p('more'),
      { anchor: place(1, 0), focus: place(3, 1) },
      'p| p tbl p| p',
    ],
    [p('text') + table + p('more'), { anchor: place(1, 0), focus: place(2, 1) }, 'p| tbl p| p'],
    [p('text') + p('text') + table + p('more'), { anchor: place(1, 0), focus: place(1, 4) }, 'p| p| tbl p'],
    // Whole paragraphs that are selected end above what follows them.
    [p('text') + p('text') + control + p('more'), { anchor: place(1, 0), focus: place(2, 0) }, 'p| p| sdt p'],
    [table + table + p('more'), { anchor: place(2, 0), focus: place(3, 1) }, 'tbl p| tbl p| p'],
  ];
  for (const [body, selection, blocks] of cases) {
    const session = new WordEditorSession(parseDocx(wordFile(`${body}<w:sectPr/>`)));
    session.select(selection);
    session.run('Page Setup', setUpPart({ orientation: 'landscape' }, false));
    const { document } = session;
    // The last child of the body is the sectPr of the final section, which is no block of text.
    const shown = elements(document.body).slice(0, -1);
    assert.equal(
      shown.map(each => localName(each) + (JSON.stringify(each).includes('sectPr') ? '|' : '')).join(' '),
      blocks,
    );
    // The landscape section is always the middle one, so the text before and behind it keeps
    // upright pages.
    assert.deepEqual(
      document.model.sections!.map(({ page }) => page.width > page.height),
      [false, true, false],
    );
  }
});
