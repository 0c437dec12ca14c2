/*
 * Tests of edits made under change tracking in a Word editing session: moves, table conversions,
 * merges, typing and replaced text. Most of them build a small document from markup, run an edit
 * with Ann's stamp, then accept or reject and compare texts, bookmark names or marks with what
 * stood there before. The session holds the current document and selection, so each step works on
 * what the step before it left. Texts read from a session include deleted paragraphs until the
 * changes are resolved, which is why a moved paragraph counts twice in indexes and expected
 * strings.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { listedChanges } from '#docx/edit/review/listed-changes.ts';
import { resolveAll, resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import { UnmarkedEditError } from '#docx/edit/review/unmarked-edit.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';

/**
 * Ann makes the tracked edits here, while changes that a test puts into the markup belong to Bob.
 * The last test depends on the two names being different.
 */
const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
/**
 * The text serves as bookmark id and as part of the bookmark name, so it must be unique within a
 * document. Each paragraph has exactly three children, bookmark start, run and bookmark end, and
 * the test of a move out of a table counts on that.
 */
const paragraph = (text: string) =>
  `<w:p><w:bookmarkStart w:id="${text}" w:name="_Ref${text}"/><w:r><w:t>${text}</w:t></w:r><w:bookmarkEnd w:id="${text}"/></w:p>`;

test('a paragraph that moved while changes were tracked takes its comment and its name along', () => {
  const session = new WordEditorSession(parseDocx(wordFile(['1', '2', '3', '4'].map(paragraph).join(''))));
  const texts = () => session.document.paragraphs.map(({ text }) => text).join('');
  const comments = () => walk(session.document.body, 'commentReference').length;
  runRecord(session, { op: 'add_comment', paragraph: 3, text: 'why' });
  // The caret stands after the "4". The moves below name no paragraph and go by the selection, so
  // three steps up reach the top only if the caret follows the paragraph each time.
  session.select({ anchor: { paragraph: 3, offset: 1 }, focus: { paragraph: 3, offset: 1 } });
  for (const _ of [1, 2, 3]) runRecord(session, { op: 'move_paragraphs', to: 'up' }, { track });
  // It is written anew once, and then only its new place changes.
  assert.equal(texts(), '41234');
  assert.deepEqual(session.selection.focus, { paragraph: 0, offset: 1 });
  session.run('Reject', resolveAll('reject'));
  assert.equal(texts(), '1234');
  assert.equal(comments(), 1);
  // Undo takes back the rejection, so that accepting starts from the same tracked move.
  session.undo();
  session.run('Accept', resolveAll('accept'));
  assert.equal(texts(), '4123');
  // Each name has to appear once and in the new order. A name left at the old place or present at
  // both would change this list.
  assert.deepEqual(
    walk(session.document.body, 'bookmarkStart').map(each => attribute(each, 'name')),
    ['_Ref4', '_Ref1', '_Ref2', '_Ref3'],
  );
  assert.equal(comments(), 1);
});

/**
 * One list of names for each paragraph, so that a name that lands in a neighboring paragraph shows
 * up, and a paragraph too many does as well.
 */
const names = (root: LosslessNode) =>
  walk(root, 'p').map(each => walk(each, 'bookmarkStart').map(mark => attribute(mark, 'name')));

test('whoever rejects a new place of paragraphs has their names back where they were', () => {
  const line = `<w:p><w:r><w:t>see</w:t></w:r></w:p>`;
  const box = `<w:r><w:pict><w:txbxContent>${paragraph('3')}</w:txbxContent></w:pict></w:r>`;
  // The replacement puts the text box before the closing tag of paragraph 2, so a bookmarked
  // paragraph lies inside another one and its name has to come back, too.
  const file = wordFile(line + paragraph('1') + paragraph('2').replace('</w:p>', `${box}</w:p>`));
  for (const edit of [
    { op: 'move_paragraphs', to: 'up' },
    { op: 'text_to_table' },
  ] satisfies WordEditRecord[]) {
    const session = new WordEditorSession(parseDocx(file));
    // The body from before the edit is the measure for the result. This works only because an edit
    // leaves the tree of the earlier document as it was.
    const { body } = session.document;
    runRecord(session, { ...edit, paragraph: 1, through: 2 }, { track });
    session.run('Reject', resolveAll('reject'));
    assert.deepEqual(names(session.document.body), names(body), edit.op);
  }
});

test('no mark is left of a move out of a table that is rejected', () => {
  const cell = (text: string) => `<w:tc>${paragraph(text)}</w:tc>`;
  const table = `<w:tbl><w:tr>${cell('2')}</w:tr><w:tr>${cell('3')}</w:tr></w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(paragraph('1') + table + paragraph('45'))));
  // Paragraphs are counted through the cells: 0 is "1", 1 is "2", 2 is "3" and 3 is "45". The
  // selection takes the second row's "3" and only the "4" after the table, so it crosses the
  // table's edge and ends inside a paragraph.
  session.select({ anchor: { paragraph: 2, offset: 0 }, focus: { paragraph: 3, offset: 1 } });
  // The copy has to be taken before the cut, while the selection still covers the text.
  const cut = pasteDocument(new OfficePackage(copiedDocument(session.document, session.selection)));
  session.run('Cut', replaceSelection(''), { track, moves: 'from' });
  session.run('Paste', cut, { track, moves: 'here', on: caretAt(0, 0) });
  session.run('Reject', resolveAll('reject'));
  // Three children are what the helper wrote. A range mark or paragraph properties left over from
  // the move would make it four or more.
  assert.deepEqual(
    walk(session.document.body, 'p').map(({ children }) => children.length),
    [3, 3, 3, 3],
  );
});

test('no mark is left of a move whose text was set in another way, once each change is rejected', () => {
  const session = new WordEditorSession(parseDocx(wordFile(['1', '2', '3', '4'].map(paragraph).join(''))));
  runRecord(session, { op: 'format_paragraphs', paragraph: 2, align: 'center' }, { track });
  // Taken after the tracked centering and before the move, so that the names are compared across
  // the move alone.
  const { body } = session.document;
  runRecord(session, { op: 'move_paragraphs', paragraph: 1, through: 2, to: 'down' }, { track });
  // The list is read anew after every rejection, because rejecting one change shifts or removes
  // others. The loop ends only when nothing is listed, so each round has to resolve at least one
  // change.
  for (let [change] = listedChanges(session.document); change; [change] = listedChanges(session.document)) {
    session.select(change.selection);
    session.run('Reject', resolveSelected('reject'));
  }
  assert.deepEqual(names(session.document.body), names(body));
  // The texts are digits, so "move" can only come from markup, whether around runs, at range ends
  // or in paragraph marks.
  assert.doesNotMatch(serialize(session.document.body), /move/);
});

test('a bookmark that ends between paragraphs keeps both ends when its paragraph moves', () => {
  // Swaps the bookmark's end with the closing tag of its paragraph, which leaves the end between
  // paragraphs 2 and 3 as a child of the body.
  const between = paragraph('2').replace(/(<w:bookmarkEnd[^>]*>)(<\/w:p>)/, '$2$1');
  for (const to of ['up', 'down']) {
    const session = new WordEditorSession(
      parseDocx(wordFile(paragraph('1') + between + paragraph('3') + paragraph('4'))),
    );
    runRecord(session, { op: 'move_paragraphs', paragraph: 1, through: 2, to } as WordEditRecord, { track });
    const { body } = session.document;
    const [starts, ends] = ['bookmarkStart', 'bookmarkEnd'].map(name =>
      walk(body, name)
        .map(each => attribute(each, 'id'))
        .toSorted(),
    );
    // The count guards against losing a bookmark altogether: with both of its ends gone, starts
    // and ends would still agree.
    assert.deepEqual([starts!.length, starts], [4, ends], to);
  }
});

test('a paragraph in which somebody’s moved text begins takes no half of that range along', () => {
  const edge = (kind: string, id: number) => `<w:move${kind} w:id="${id}" w:author="Bob" w:name="move1"/>`;
  const by = 'w:author="Bob"';
  const gone = `<w:moveTo w:id="51" ${by}><w:del w:id="52" ${by}><w:r><w:delText>x</w:delText></w:r></w:del></w:moveTo>`;
  const left = `<w:moveFrom w:id="53" ${by}><w:ins w:id="54" ${by}><w:r><w:t>b</w:t></w:r></w:ins></w:moveFrom>`;
  // Range 50 begins in the first paragraph and ends in the second, while range 60 lies wholly in
  // the second. Moving the first paragraph must therefore not carry the start of range 50 away
  // from its end.
  const body = `<w:p><w:r><w:t>a</w:t></w:r>${edge('ToRangeStart', 50)}${gone}</w:p><w:p>${edge('FromRangeStart', 60)}${edge('ToRangeEnd', 50)}${left}${edge('FromRangeEnd', 60)}</w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  runRecord(session, { op: 'move_paragraphs', paragraph: 0, to: 'down' } as WordEditRecord, { track });
  const idsOf = (name: string) =>
    walk(session.document.body, name)
      .map(each => attribute(each, 'id'))
      .toSorted();
  assert.deepEqual(idsOf('moveToRangeStart'), idsOf('moveToRangeEnd'));
});

test('a bookmark that begins in deleted text keeps both ends when its paragraph moves', () => {
  // The bookmark starts inside Bob's deletion but ends outside it, so its two ends sit at
  // different depths of the paragraph.
  const field = `<w:del w:id="5" w:author="Bob"><w:bookmarkStart w:id="1" w:name="Sum"/><w:r><w:delText>7</w:delText></w:r></w:del>`;
  const file = wordFile(
    `<w:p>${field}<w:bookmarkEnd w:id="1"/><w:r><w:t>b</w:t></w:r></w:p>${paragraph('3')}`,
  );
  const session = new WordEditorSession(parseDocx(file));
  runRecord(session, { op: 'move_paragraphs', paragraph: 0, to: 'down' } as WordEditRecord, { track });
  const idsOf = (name: string) => walk(session.document.body, name).map(each => attribute(each, 'id'));
  assert.deepEqual(idsOf('bookmarkStart').toSorted(), idsOf('bookmarkEnd').toSorted());
});

test('the caret stays with its text among what was deleted earlier', () => {
  const session = new WordEditorSession(parseDocx(wordFile(['One', 'Two', 'Three'].map(paragraph).join(''))));
  runRecord(session, { op: 'move_paragraphs', paragraph: 1, to: 'up' }, { track });
  // After the move the paragraphs read Two, One, Two, Three, since the deleted "Two" is still
  // there. That makes "Three" number 3 instead of 2.
  runRecord(session, { op: 'text_to_table', paragraph: 3, through: 3 }, { track });
  const { focus } = session.selection;
  assert.equal(session.document.paragraphs[focus.paragraph]!.text, 'Three');
  // The text alone would not tell, as "Three" also stands in the deleted paragraph that the table
  // replaces. Only the path shows that the caret is in the new one.
  assert.ok(session.document.pathOf(focus.paragraph).some(({ name }) => name === 'w:tbl'));
});

test('whoever merges cells goes on in the merged one, not in the row that it replaces', () => {
  const cell = (content: string) => `<w:tc><w:p>${content}</w:p></w:tc>`;
  const table = `<w:tbl><w:tblGrid>${'<w:gridCol w:w="900"/>'.repeat(3)}</w:tblGrid><w:tr>${cell('') + cell('') + cell('<w:r><w:t>c</w:t></w:r>')}</w:tr></w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(`${table}<w:p/>`)));
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 0 } });
  runRecord(session, { op: 'merge_table_cells' }, { track });
  // Typed wherever the merge left the caret. In the replaced row, "Total" would vanish once
  // everything is accepted.
  session.run('', typeText('Total'), { track });
  session.run('', resolveAll('accept'));
  assert.deepEqual(
    session.document.paragraphs.map(({ text }) => text),
    ['Total', 'c', ''],
  );
});

test('where only tracked changes are allowed, an edit without a record is refused; elsewhere somebody has to agree', () => {
  const session = new WordEditorSession(parseDocx(wordFile(paragraph('1'))));
  const { document } = session;
  const control = { op: 'insert_control', paragraph: 0, within: '1', control: 'text' } as const;
  assert.throws(() => runRecord(session, control, { track }), UnmarkedEditError);
  // The very same document object is expected, so a refused edit has changed nothing.
  assert.equal(session.document, document);
  runRecord(session, control, { track, mayStayUnmarked: true });
  assert.notEqual(session.document, document);
  session.undo();
  runRecord(session, { op: 'protect', mode: 'trackedChanges', password: '' });
  const upper = { op: 'change_case', paragraph: 0, to: 'upper' } as const;
  // Under this protection, agreeing to an unmarked edit no longer helps. The change of case below
  // passes because it can be recorded, and it counts as passed if nothing is thrown.
  assert.throws(() => runRecord(session, control, { track, mayStayUnmarked: true }), /protected/);
  runRecord(session, upper, { track });
});

test('whoever fills in a form line changes what stands in the field alone', () => {
  const prompt = (id: number) =>
    `<w:sdt><w:sdtPr><w:id w:val="${id}"/><w:showingPlcHdr/><w:text/></w:sdtPr><w:sdtContent><w:r><w:t>Click here to enter text</w:t></w:r></w:sdtContent></w:sdt>`;
  const label = '<w:r><w:t xml:space="preserve">Name: </w:t></w:r>';
  for (const before of [label, '']) {
    const session = new WordEditorSession(
      parseDocx(wordFile(`<w:p>${before}${prompt(7)}</w:p>${paragraph('End')}`)),
    );
    const offset = before ? 6 : 0;
    // Three letters into the prompt, after the six of "Name: " where there is a label. The caret's
    // place within the prompt must not split it.
    session.select(caretAt(0, offset + 3));
    session.run('', typeText('A'), { track });
    session.run('', typeText('nna'), { track });
    assert.equal(session.document.paragraphCount, 2);
    const [line] = session.document.paragraphs;
    // The prompt is still read as deleted text, with both typed pieces after it as one word. An
    // empty label adds nothing to the expected text.
    assert.equal(line!.text, `${before && 'Name: '}Click here to enter textAnna`);
    session.run('', resolveAll('reject'));
    assert.equal(walk(session.document.body, 'showingPlcHdr').length, 1);
  }
});

test('whoever changes what others wrote is named for it, and rejecting that leaves all of theirs', () => {
  const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
  const insertion = `<w:ins w:id="1" w:author="Bob">${run('bobs')}</w:ins>`;
  const control = `<w:sdt><w:sdtPr><w:text/></w:sdtPr><w:sdtContent>${run('choice')}</w:sdtContent></w:sdt>`;
  const name = '<w:bookmarkStart w:id="5" w:name="Clause"/>';
  const clause = `<w:p>${name}${run('one ')}<w:bookmarkEnd w:id="5"/>${insertion}${control}</w:p>`;
  const goneEnd = '<w:rPr><w:del w:id="9" w:author="Bob"/></w:rPr>';
  const heading = `<w:p><w:pPr><w:pStyle w:val="Heading1"/>${goneEnd}</w:pPr>${run('head')}</w:p>`;
  const file = wordFile(`${clause}${heading}<w:p><w:pPr><w:jc w:val="center"/></w:pPr>${run('body')}</w:p>`);
  // Each paragraph becomes its text and the marks found in it: the heading gives "head", "pStyle"
  // and "del", where "del" is Bob's deletion of the paragraph's end.
  const told = ({ document }: WordEditorSession) =>
    document.paragraphs.map(({ text, node }) => [
      text,
      ...['pStyle', 'jc', 'bookmarkStart', 'del'].filter(each => walk(node, each).length > 0),
    ]);
  const before = told(new WordEditorSession(parseDocx(file)));
  const edits: readonly WordEditRecord[] = [
    { op: 'change_case', paragraph: 0, to: 'upper' },
    { op: 'move_paragraphs', paragraph: 0, to: 'down' },
    { op: 'set_text', paragraph: 1, through: 2, text: 'a\nb' },
    { op: 'text_to_table', paragraph: 1 },
  ];
  for (const edit of edits) {
    const session = new WordEditorSession(parseDocx(file));
    runRecord(session, edit, { track });
    const records = ['ins', 'del', 'moveFrom', 'moveTo'].flatMap(each => walk(session.document.body, each));
    assert.ok(records.filter(each => attribute(each, 'author') === 'Ann').length > 0, edit.op);
    // Only Ann's changes are rejected. Bob's insertion and his deleted paragraph end must remain,
    // or the comparison fails.
    session.run('Reject', resolveAll('reject', ['Ann']));
    assert.deepEqual(told(session), before, edit.op);
  }
});
