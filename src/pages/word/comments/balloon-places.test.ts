/*
 * Checks which balloons balloonsOn makes for tracked deletions, and where they stand. The first
 * two tests delete text through an editor session with tracking on; the third parses a paragraph
 * in which parts of an equation are marked as deleted already. Each then lays the model out with a
 * simple measurer, because balloons are read from the lines of laid-out pages. The same markup
 * goes to the layout and to balloonsOn: the one leaves deletions out of the lines, the other tells
 * them beside the page.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { balloonsOn } from './balloon-places.ts';

const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };

test('deletions in headers, notes and rows are told beside the page, each once', () => {
  const text = (said: string) => `<w:p><w:r><w:t>${said}</w:t></w:r></w:p>`;
  // The body starts with two paragraphs. The records below add a header, a footnote, a page break
  // and a table with one cell.
  const session = new WordEditorSession(parseDocx(wordFile(text('body') + text('end'))));
  runRecord(session, { op: 'set_header', side: 'header', text: 'head' });
  runRecord(session, { op: 'insert_note', paragraph: 1, note: 'footnote', text: 'foot' });
  runRecord(session, { op: 'insert_break', paragraph: 1, type: 'page' });
  runRecord(session, { op: 'insert_table', after: 0, cells: [['cell']] });
  // Each story has to be opened before its text can be deleted, as the session edits the one that
  // is open.
  for (const story of storiesOf(session.document.model)) {
    session.openStory(story);
    const { document } = session;
    // The last paragraph of the body keeps its note.
    const last = Math.max(0, document.paragraphCount - 2);
    // The range ends behind the text of that paragraph but before its mark. In a story with one
    // paragraph, `last` is 0 and its whole text is selected.
    const focus = { paragraph: last, offset: document.paragraph(last)!.text.length };
    session.run('Delete', deleteSelection, { track, on: { anchor: { paragraph: 0, offset: 0 }, focus } });
  }
  const { model } = session.document;
  const markup = { view: 'all', deletionsInBalloons: true } as const;
  const pages = new WordPages(model, simpleMeasurer, { markup });
  pages.layOut();
  // One set serves all pages, so a header that is repeated on the next page isn't told again.
  const told = new Set<string>();
  const source = { pages, markup, document: new WordEditingDocument(model) };
  const said = [...Array(pages.count).keys()].flatMap(page =>
    balloonsOn(source, page, [], told).map(({ says }) =>
      'change' in says ? says.change.text.replace(/\s+/g, ' ') : '',
    ),
  );
  // Sorting takes the order of pages and stories out of the comparison; capitals come before small
  // letters. As whole lists are compared, a deletion told twice would fail here.
  assert.deepEqual(said.toSorted(), [
    'Deleted: Page Break',
    'Deleted: body¶',
    'Deleted: cell',
    'Deleted: foot',
    'Deleted: head',
  ]);
});

test('what a line began with is told beside it, too', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>The year</w:t></w:r></w:p>')));
  // Offsets 0 to 4 cover "The " with its space, so the line that is left begins with "year".
  const on = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 4 } };
  session.run('Delete', deleteSelection, { track, on });
  const { model } = session.document;
  const markup = { view: 'all', deletionsInBalloons: true } as const;
  const pages = new WordPages(model, simpleMeasurer, { markup });
  pages.layOut();
  const source = { pages, markup, document: new WordEditingDocument(model) };
  const [balloon] = balloonsOn(source, 0, [], new Set());
  // The deleted text has no place on the line any more, so the balloon must point to text that has
  // one. If caretBox found nothing, the page would be undefined and the test would fail.
  assert.equal(caretBox(pages, balloon!.at)?.page, 0);
});

test('what was taken out of an equation is told beside it', () => {
  const run = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;
  const gone = (text: string) => `<w:del w:id="1" w:author="Ann">${run(text)}</w:del>`;
  // The formula reads a+b=c+d, with "b" and "+d" deleted and "=c" still standing between them.
  const math = `<m:oMath>${run('a+')}${gone('b')}${run('=c')}${gone('+d')}</m:oMath>`;
  const model = parseDocx(wordFile(`<w:p><w:r><w:t>As </w:t></w:r>${math}</w:p>`));
  const markup = { view: 'all', deletionsInBalloons: true } as const;
  const pages = new WordPages(model, simpleMeasurer, { markup });
  pages.layOut();
  const source = { pages, markup, document: new WordEditingDocument(model) };
  const said = balloonsOn(source, 0, [], new Set()).map(({ says }) => 'change' in says && says.change.text);
  // Both deletions share one balloon, separated by a comma, although text that stays lies between
  // them.
  assert.deepEqual(said, ['Deleted: b, +d']);
});
