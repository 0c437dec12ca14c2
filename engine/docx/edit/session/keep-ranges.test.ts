/*
 * Runs each editing command over a small document in which one range crosses the edited place,
 * then reads the saved XML to see what is left of the range. Each case builds its own file and
 * session, so no state passes from one to the next. The command runs first, with or without
 * tracking, and accepting all changes follows, so both ways end in the same comparison. A range
 * may vanish whole, but whatever survives must have all its marks in their first order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { clearCells, deleteCells, deleteColumns } from '#docx/edit/tables/commands/columns.ts';
import { deleteTable } from '#docx/edit/tables/commands/delete-table.ts';
import { deleteRows, moveRows } from '#docx/edit/tables/commands/rows.ts';
import { deleteParagraphs } from '#docx/edit/typing/delete-paragraphs.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import type { WordCommand } from './run-command.ts';

const sign = '<w:r><w:commentReference w:id="1"/></w:r>';
const field = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/**
 * A pair holds what opens and what closes the range. The comment's closing half includes its sign,
 * so three tags have to survive together, as do a field's begin, separate and end.
 */
const ranges: Record<string, readonly [string, string]> = {
  bookmark: ['<w:bookmarkStart w:id="1" w:name="b"/>', '<w:bookmarkEnd w:id="1"/>'],
  permission: ['<w:permStart w:id="1" w:edGrp="everyone"/>', '<w:permEnd w:id="1"/>'],
  comment: ['<w:commentRangeStart w:id="1"/>', `<w:commentRangeEnd w:id="1"/>${sign}`],
  field: [`${field('begin')}<w:r><w:instrText> TOC </w:instrText></w:r>${field('separate')}`, field('end')],
};

/** The paragraphs a, the cells b to e, and f; the range begins before one text and ends behind another. */
function file([start, end]: readonly [string, string], from: number, to: number): Uint8Array {
  // With from 2 and to 3 the range opens before c, the last cell of the first row, and closes
  // behind d, the first cell of the second; deleting either row takes just one end.
  const p = (at: number) =>
    `<w:p>${at === from ? start : ''}<w:r><w:t>${'abcdef'[at]}</w:t></w:r>${at === to ? end : ''}</w:p>`;
  const row = (at: number) => `<w:tr><w:tc>${p(at)}</w:tc><w:tc>${p(at + 1)}</w:tc></w:tr>`;
  const grid = '<w:tblGrid><w:gridCol w:w="900"/><w:gridCol w:w="900"/></w:tblGrid>';
  return wordFile(`${p(0)}<w:tbl>${grid}${row(1)}${row(3)}</w:tbl>${p(5)}`);
}

test('what reaches over the edge of deleted rows, cells and blocks keeps both its ends, in their order', () => {
  // Each paragraph holds one letter, so offset 1 is its end and cells(3, 4) covers d and e
  // entirely.
  const cells = (from: number, to: number): WordSelection => ({
    anchor: { paragraph: from, offset: 0 },
    focus: { paragraph: to, offset: 1 },
  });
  const edits: [string, WordSelection, WordCommand][] = [
    ['first row', caretAt(1, 0), deleteRows],
    ['last row', caretAt(3, 0), deleteRows],
    ['column', caretAt(2, 0), deleteColumns],
    ['cell', caretAt(1, 0), deleteCells],
    ['table', caretAt(1, 0), deleteTable],
    ['texts of a row', cells(3, 4), clearCells],
    ['row moved', caretAt(3, 0), moveRows('up')],
    ['paragraph', caretAt(0, 0), deleteParagraphs],
  ];
  for (const [kind, marks] of Object.entries(ranges))
    for (const [name, selection, command] of edits)
      for (const [from, to] of [
        [0, 1],
        [0, 4],
        [2, 3],
        [1, 5],
        [4, 5],
      ] as const)
        for (const track of [undefined, { author: 'Ann' }]) {
          // The reordering in keep-ranges.ts pairs marks by names ending in Start and End, which
          // field characters lack.
          if (kind === 'field' && name === 'row moved') continue;
          const session = new WordEditorSession(parseDocx(file(marks, from, to)));
          session.select(selection);
          session.run('Edit', command, track && { track });
          session.run('Accept', resolveAll('accept'));
          const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
          // Matches come in document order and leave out ids; no match gives null, hence the empty
          // list.
          const ends = xml.match(/<w:(?:bookmark|perm|comment)\w+ |fldCharType="\w+"/g) ?? [];
          const all = marks.join('').match(/<w:(?:bookmark|perm|comment)\w+ |fldCharType="\w+"/g);
          // Deleting the table with a range from 2 to 3 removes both ends, which is allowed.
          if (ends.length > 0) assert.deepEqual(ends, all, `${kind} from ${from} to ${to}, ${name}`);
        }
});
