// References name the clause that they named before, whatever was done with the clauses around it.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { deleteRows } from '#docx/edit/tables/commands/rows.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { updateFields } from './fields/update-fields.ts';

/**
 * The preserved space matters for texts such as "; " and "clause a", whose blanks stand in the
 * compared results.
 */
const t = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
/**
 * The stored result is only the name, such as "a", so "clause a" in a compared text shows that the
 * field was really updated.
 */
const reference = (name: string) => `<w:fldSimple w:instr=" REF ${name} \\h ">${t(name)}</w:fldSimple>`;
/**
 * Used as a callback of `map`, so the id is the index of the name: a, b and c get the bookmark ids
 * 0, 1 and 2, which keeps them distinct within the document.
 */
const clause = (name: string, id: number) =>
  `<w:p><w:bookmarkStart w:id="${id}" w:name="${name}"/>${t(`clause ${name}`)}<w:bookmarkEnd w:id="${id}"/></w:p>`;
const body = `${['a', 'b', 'c'].map(clause).join('')}<w:p>${['a', 'b', 'c'].map(reference).join(t('; '))}</w:p>`;

/**
 * Reaches to the start of the next paragraph and so takes in the paragraph mark; a cut leaves no
 * empty paragraph behind. It needs a paragraph after the clause.
 */
const clauseAt = (paragraph: number): WordSelection => ({
  anchor: { paragraph, offset: 0 },
  focus: { paragraph: paragraph + 1, offset: 0 },
});

/**
 * Makes a document, lets `edit` change it through `run` and `copied`, then updates its fields and
 * returns the text of each paragraph. Tracked edits are accepted first, so that both ways of
 * editing can be held against the same texts.
 */
function edited(
  isTracked: boolean,
  edit: (run: (command: WordCommand, on: WordSelection) => void, copied: () => WordCommand) => void,
  text = body,
) {
  const session = new WordEditorSession(parseDocx(wordFile(text)));
  const options = isTracked ? { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } } : {};
  const run = (command: WordCommand, on: WordSelection) => {
    session.select(on);
    session.run('', command, options);
  };
  // Reads the selection at the moment of the call, so a test has to select the clause and call
  // this before it deletes the clause.
  const copied = () => pasteDocument(new OfficePackage(copiedDocument(session.document, session.selection)));
  edit(run, copied);
  const last = () => session.document.paragraphs.length - 1;
  // Worked out at each call, because accepting a deletion lowers the number of paragraphs and an
  // older end would point past the last one.
  const all = () => ({
    anchor: { paragraph: 0, offset: 0 },
    focus: { paragraph: last(), offset: session.document.paragraphs[last()]!.text.length },
  });
  // Until they are accepted, deleted clauses still stand in the document with their bookmarks, so
  // this has to come before the fields are updated.
  if (isTracked) {
    session.select(all());
    session.run('', resolveAll('accept'));
  }
  session.select(all());
  const values = { now: new Date(0), fileName: '', pages: 1, pageOf: () => '1' };
  session.run('', updateFields(values));
  return session.document.paragraphs.map(({ text }) => text);
}

const gone = 'Error! Reference source not found.';

test('a reference follows its clause, and says when that is gone', () => {
  for (const isTracked of [false, true]) {
    const deleted = edited(isTracked, run => run(deleteSelection, clauseAt(1)));
    assert.deepEqual(
      deleted,
      ['clause a', 'clause c', `clause a; ${gone}; clause c`],
      `deleted ${isTracked}`,
    );
    const moved = edited(isTracked, (run, copied) => {
      // A command that does nothing: `run` is called for the selection that it sets, which
      // `copied` reads next.
      run(() => undefined, clauseAt(0));
      const paste = copied();
      run(deleteSelection, clauseAt(0));
      // The clause goes in front of clause c. Untracked, a is gone and c is paragraph 1; tracked,
      // the deleted a still counts as paragraph 0 and c is paragraph 2.
      const behind = { paragraph: isTracked ? 2 : 1, offset: 0 };
      run(paste, { anchor: behind, focus: behind });
    });
    assert.deepEqual(
      moved,
      ['clause b', 'clause a', 'clause c', 'clause a; clause b; clause c'],
      `moved ${isTracked}`,
    );
  }
});

test('references follow rows of a table that are cut and pasted', () => {
  const row = (name: string, id: number) =>
    `<w:tr><w:tc>${clause(name, id)}</w:tc><w:tc><w:p>${t(name)}</w:p></w:tc></w:tr>`;
  const table = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>${['a', 'b', 'c'].map(row).join('')}</w:tbl>`;
  const text = `${table}<w:p>${['a', 'b', 'c'].map(reference).join(t('; '))}</w:p>`;
  for (const isTracked of [false, true]) {
    const moved = edited(
      isTracked,
      (run, copied) => {
        // Each row has two cells with one paragraph each, so paragraphs 0 and 1 are the first row.
        const first = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 1 } };
        run(() => undefined, first);
        const paste = copied();
        run(deleteRows, first);
        // The row is pasted at the row of c: paragraph 2 once the first row is gone, or 4 while
        // the tracked deletion keeps it in place.
        const last = { paragraph: isTracked ? 4 : 2, offset: 0 };
        run(paste, { anchor: last, focus: last });
      },
      text,
    );
    assert.deepEqual(moved, [
      ...['clause b', 'b', 'clause a', 'a', 'clause c', 'c'],
      'clause a; clause b; clause c',
    ]);
  }
});

test('numbers of clauses follow when changes are accepted or rejected, unless they were wrong before', () => {
  const numberOf = (name: string, shown: string) =>
    `<w:fldSimple w:instr=" REF ${name} \\r \\h ">${t(shown)}</w:fldSimple>`;
  // Numbered, the clauses are 1, 2 and 3. The 7 is wrong from the start and the others are right,
  // which is what the test tells apart.
  const references = [numberOf('a', '7'), numberOf('b', '2'), numberOf('c', '3')].join(t('; '));
  const text = `${['a', 'b', 'c'].map(clause).join('')}<w:p>${references}</w:p>`;
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  // Accepting removes b, so c moves from 3 to 2; the reference to b keeps its 2 and the wrong 7
  // isn't touched. Rejecting leaves the clauses as they were, and so the numbers.
  for (const [action, shown] of [
    ['accept', '7; 2; 2'],
    ['reject', '7; 2; 3'],
  ] as const) {
    const session = new WordEditorSession(parseDocx(wordFile(text)));
    const last = () => session.document.paragraphs.at(-1)!.text;
    runRecord(session, { op: 'toggle_list', paragraph: 0, through: 2, list: 'number' });
    session.select(clauseAt(1));
    session.run('', deleteSelection, { track });
    runRecord(session, { op: 'resolve_changes', action, everywhere: true });
    assert.equal(last(), shown, `${action}: the first was wrong, the second’s clause may be gone`);
    // The new number of c belongs to the same step as the accepted deletion, so a single undo
    // brings back both.
    session.undo();
    assert.equal(last(), '7; 2; 3', 'one step');
    assert.equal(session.undoName, '');
  }
});
