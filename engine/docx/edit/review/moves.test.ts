/*
 * Takes text elsewhere through the editor session, by recorded operations and by cut and paste,
 * and checks the move markup and what is left after accepting or rejecting. For cut and paste, the
 * copy is taken first, then the cut runs with `moves: 'from'` and the paste with `moves: 'here'`.
 * Undo puts the unresolved move back, so that one session can serve for both answers. Paragraph
 * numbers count the old and the new place alike while the move is open.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { commentText } from '#docx/edit/comments/change-comment.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import { resolveAll, resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';

const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
const paragraph = (text: string, properties = '') =>
  `<w:p>${properties}<w:r><w:t xml:space="preserve">${text}</w:t></w:r></w:p>`;
/**
 * The outline level is what makes this paragraph a heading, and so the beginning of a section for
 * `move_section`.
 */
const heading = (text: string) => paragraph(text, '<w:pPr><w:outlineLvl w:val="0"/></w:pPr>');
const table = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol/></w:tblGrid><w:tr><w:tc>${paragraph('cell')}</w:tc></w:tr></w:tbl>`;
const open = (...blocks: readonly string[]) => new WordEditorSession(parseDocx(wordFile(blocks.join(''))));
/**
 * Paragraphs in table cells are listed in document order with the others, so the table shows up as
 * "cell".
 */
const texts = ({ document }: WordEditorSession) => document.paragraphs.map(({ text }) => text).join('|');
/**
 * With two arguments this is a caret; `selection(1, 0, 2, 0)` takes paragraph 1 together with its
 * end.
 */
const selection = (from: number, offset: number, to = from, end = offset): WordSelection => ({
  anchor: { paragraph: from, offset },
  focus: { paragraph: to, offset: end },
});
/**
 * The numbers stand in the order of the names, so "1 1 0 0" for four names means one of each of
 * the first two and none of the others.
 */
const count = ({ document }: WordEditorSession, ...names: readonly string[]) =>
  names.map(name => walk(document.body, name).length).join(' ');

/** Resolves the change at one place, and tells the text; nothing tracked is left then. */
function resolved(session: WordEditorSession, action: 'accept' | 'reject', at: WordSelection): string {
  session.run('Resolve', resolveSelected(action), { on: at });
  // The character after the name keeps longer names that merely begin with `ins` or `del` from
  // matching.
  assert.doesNotMatch(serialize(session.document.body), /<w:(?:ins|del|move\w+)[ >/]/);
  const text = texts(session);
  // Takes back the resolving alone, so the caller can resolve the same move again from another
  // end.
  session.undo();
  return text;
}

test('paragraphs and sections that keys take elsewhere are moves, accepted and rejected at either end', () => {
  // The cases differ in whether the document's last paragraph takes part: it stays put in the
  // first, moves up in the second, and is passed by the moved one in the third.
  const cases = [
    { blocks: ['A', 'B', 'C'], from: 1, op: 'move_paragraphs', to: 'up', moved: 'B|A|C' },
    { blocks: ['A', 'B'], from: 1, op: 'move_paragraphs', to: 'up', moved: 'B|A' },
    { blocks: ['A', 'B'], from: 0, op: 'move_paragraphs', to: 'down', moved: 'B|A' },
  ] as const;
  for (const { blocks, from, op, to, moved } of cases) {
    const session = open(...blocks.map(text => paragraph(text)));
    session.select(selection(from, 0));
    runRecord(session, { op, to }, { track });
    assert.equal(count(session, 'moveFromRangeStart', 'moveToRangeEnd', 'ins', 'del'), '1 1 0 0', moved);
    // Finds the paragraphs that have the moved text and move markup as well. A neighbour may carry
    // markup too, but its text differs.
    const ends = session.document.paragraphs.flatMap(({ node, text }, index) =>
      walk(node, 'r').some(run => text !== '' && run) &&
      /move(?:From|To)/.test(serialize(node)) &&
      text === blocks[from]
        ? [index]
        : [],
    );
    // One is the old place and one the new, as both stay in the document until the move is
    // resolved.
    assert.equal(ends.length, 2);
    for (const end of ends) {
      assert.equal(resolved(session, 'accept', selection(end, 0, end, 1)), moved);
      assert.equal(resolved(session, 'reject', selection(end, 0, end, 1)), blocks.join('|'));
    }
  }
});

test('a section takes its tables along, and what has moved may move on', () => {
  // Puts a bookmark around the heading's text, so the section that moves has range markers in it
  // besides its table.
  const named = heading('One').replace('<w:r>', '<w:bookmarkStart w:id="9" w:name="b"/><w:r>');
  const session = open(
    named.replace('</w:p>', '<w:bookmarkEnd w:id="9"/></w:p>'),
    paragraph('a'),
    table,
    heading('Two'),
    paragraph('b'),
    paragraph(''),
  );
  runRecord(session, { op: 'move_section', to: 'down' }, { track });
  // The old section is still at 0 to 2 and its copy at 6 to 8, behind the empty paragraph at 5.
  // The next two checks therefore resolve from "a" at 1, the old place, and from "a" at 7, the new
  // one.
  assert.equal(texts(session), 'One|a|cell|Two|b||One|a|cell');
  assert.equal(resolved(session, 'accept', selection(1, 0, 1, 1)), 'Two|b||One|a|cell');
  assert.equal(resolved(session, 'reject', selection(7, 0, 7, 1)), 'One|a|cell|Two|b|');
  const other = open(...['A', 'B', 'C', 'D'].map(text => paragraph(text)));
  other.select(selection(3, 0));
  // D passes C and then B. Its stop between the two leaves no copy, so the text has just two Ds,
  // the new one at 1 and the first place at 4.
  for (const _ of [1, 2]) runRecord(other, { op: 'move_paragraphs', to: 'up' }, { track });
  assert.equal(texts(other), 'A|D|B|C|D');
  assert.equal(resolved(other, 'accept', selection(1, 0, 1, 1)), 'A|D|B|C');
  assert.equal(resolved(other, 'reject', selection(4, 0, 4, 1)), 'A|B|C|D');
});

test('what is cut and pasted is moved, once, unless its old place was changed since', () => {
  // The first case takes whole paragraphs. The second cuts from the middle of "aa" to the middle
  // of "bb", so a paragraph end goes along and "dd" is split into "da" and "bd". The third stays
  // within one paragraph, where offset 2 is still the end of "cc" because the struck letter keeps
  // its place.
  const cases = [
    { cut: selection(1, 0, 3, 0), to: selection(0, 0), gives: 'bb|cc|aa|dd' },
    { cut: selection(0, 1, 1, 1), to: selection(3, 1), gives: 'ab|cc|da|bd' },
    { cut: selection(2, 0, 2, 1), to: selection(2, 2), gives: 'aa|bb|cc|dd' },
  ];
  for (const { cut, to, gives } of cases) {
    const session = open(...['aa', 'bb', 'cc', 'dd'].map(text => paragraph(text)));
    // Copied before the cut, so that the copy holds the text without the records of its deletion.
    const paste = pasteDocument(new OfficePackage(copiedDocument(session.document, cut)));
    const put = (at: WordSelection) => session.run('Paste', paste, { on: at, track, moves: 'here' });
    session.run('Cut', deleteSelection, { on: cut, track, moves: 'from' });
    put(to);
    assert.equal(count(session, 'moveFromRangeStart', 'moveToRangeStart', 'ins', 'del'), '1 1 0 0', gives);
    session.run('Accept', resolveAll('accept'));
    assert.equal(texts(session), gives);
    session.undo();
    // The same content goes in a second time. Its old place is already used by the first paste, so
    // the count of moves stays at one and this copy is a plain insertion.
    put(selection(0, 0));
    assert.equal(count(session, 'moveToRangeStart'), '1');
    assert.notEqual(count(session, 'ins'), '0');
    // Takes back the second paste, the first paste and the cut, in that order; the accepting was
    // undone before.
    for (const _ of [1, 2, 3]) session.undo();
    put(to);
    // With no cut standing there is nothing to join, so the paste is no move.
    assert.equal(count(session, 'moveToRangeStart', 'del'), '0 0');
  }
});

test('a chapter with a table that is cut and pasted is one move, and leaves no empty heading', () => {
  const session = open(heading('One'), table, paragraph('a'), heading('Two'), paragraph('b'));
  // Ends at the start of "Two", paragraph 3, so the chapter goes with the end of its last
  // paragraph but without the next heading.
  const cut = selection(0, 0, 3, 0);
  const paste = pasteDocument(new OfficePackage(copiedDocument(session.document, cut)));
  session.run('Cut', deleteSelection, { on: cut, track, moves: 'from' });
  // Paragraph 4 is still "b", since the tracked cut leaves the old paragraphs in the count.
  session.run('Paste', paste, { on: selection(4, 0), track, moves: 'here' });
  assert.equal(resolved(session, 'accept', selection(0, 1)), 'Two|One|cell|a|b');
  assert.equal(resolved(session, 'reject', selection(0, 1)), 'One|cell|a|Two|b');
});

test('a bookmark is left around its text, whatever becomes of the move', () => {
  const marked = (before: string, text: string, after: string) =>
    `<w:p><w:r><w:t>${before}</w:t></w:r><w:bookmarkStart w:id="9" w:name="b"/><w:r><w:t>${text}</w:t></w:r><w:bookmarkEnd w:id="9"/><w:r><w:t>${after}</w:t></w:r></w:p>`;
  // Once the bookmark holds the paragraph's whole text, and once only "clause" in the middle of
  // it.
  for (const [before, after] of [
    ['', ''],
    ['our ', ' here'],
  ]) {
    const session = open(paragraph('A'), marked(before!, 'clause', after!), paragraph('C'));
    session.select(selection(1, 0));
    runRecord(session, { op: 'move_paragraphs', to: 'up' }, { track });
    for (const action of ['accept', 'reject'] as const) {
      session.run('Resolve', resolveAll(action));
      const xml = serialize(session.document.body);
      // Only run and text tags may stand between the bookmark's edges and "clause", so "our " or "
      // here" inside it would fail.
      assert.match(
        xml,
        /<w:bookmarkStart [^>]*"b"\/>(?:<\/?w:[rt][^>]*>)*clause(?:<\/w:[rt]>)*<w:bookmarkEnd/,
      );
      // The text stands at two places while the move is open, yet one pair of edges must be left.
      assert.equal(count(session, 'bookmarkStart', 'bookmarkEnd'), '1 1', action);
      session.undo();
    }
  }
});

test('a comment on moved text is left once, with its answers, whatever becomes of the move', () => {
  const session = open(...['aa', 'bb', 'cc'].map(text => paragraph(text)));
  runRecord(session, { op: 'add_comment', paragraph: 1, text: 'why' });
  const { id } = session.document.model.comments[0]!;
  runRecord(session, { op: 'answer_comment', comment: id, text: 'because' });
  const cut = selection(1, 0, 2, 0);
  const paste = pasteDocument(new OfficePackage(copiedDocument(session.document, cut)));
  session.run('Cut', deleteSelection, { on: cut, track, moves: 'from' });
  session.run('Paste', paste, { on: selection(0, 0), track, moves: 'here' });
  for (const action of ['accept', 'reject'] as const) {
    session.run('Resolve', resolveAll(action));
    // Two of each, one for the comment and one for its answer; a copy left over from the other end
    // would raise the counts.
    assert.equal(count(session, 'commentRangeStart', 'commentRangeEnd', 'commentReference'), '2 2 2', action);
    session.undo();
  }
});

test('what is said to a comment on moved text stays, at whichever end of the move it was said', () => {
  const session = open(...['aa', 'bb', 'cc'].map(text => paragraph(text)));
  runRecord(session, { op: 'add_comment', paragraph: 1, text: 'why' });
  const cut = selection(1, 0, 2, 0);
  const paste = pasteDocument(new OfficePackage(copiedDocument(session.document, cut)));
  session.run('Cut', deleteSelection, { on: cut, track, moves: 'from' });
  session.run('Paste', paste, { on: selection(0, 0), track, moves: 'here' });
  // Goes through the comments as they are after the paste, so that the answer is given at one end
  // of the move at a time.
  for (const { id } of session.document.model.comments) {
    runRecord(session, { op: 'answer_comment', comment: id, text: 'because' });
    runRecord(session, { op: 'resolve_comment', comment: id, done: true });
    for (const action of ['accept', 'reject'] as const) {
      session.run('Resolve', resolveAll(action));
      // The model may list comments that the text no longer refers to, so only those with a
      // reference left in the body are compared.
      const left = new Set(
        walk(session.document.body, 'commentReference').map(each => attribute(each, 'id')),
      );
      const comments = session.document.model.comments.filter(each => left.has(each.id));
      // The answer must name the surviving comment as its parent, whichever one it was given to,
      // and being resolved must carry over as well.
      assert.deepEqual(
        comments.map(each => [commentText(each), each.parentId, each.resolved]),
        [
          ['why', undefined, true],
          ['because', comments[0]!.id, undefined],
        ],
        action,
      );
      session.undo();
    }
    // These two take back the resolving of the comment and then the answer, so the next comment
    // starts from the same state.
    session.undo();
    session.undo();
  }
});
