/*
 * Checks the commands that add, answer, change, resolve and delete comments, given as edit
 * records. Most tests go through a helper that opens a fresh file, runs the records in order,
 * saves and parses the result. Records therefore name comments by the session's ids, which go on
 * from Bob's 7, while the expected values use the ids of the saved file, which begin at 0. Bob's
 * comment stands in the header and not in the body, so work on it has to reach a story that isn't
 * open.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { walk } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { commentText } from './change-comment.ts';

/**
 * Without a look the whole rPr is left out, since the empty string takes its place.
 */
const t = (text: string, look = '') => `<w:r>${look && `<w:rPr>${look}</w:rPr>`}<w:t>${text}</w:t></w:r>`;
const about = (id: number, text: string) =>
  `<w:commentRangeStart w:id="${id}"/>${t(text)}<w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r>`;

/** "See cell 4 or ask" with a field in it, and a comment of Bob's on the header. */
const file = (settings = '') =>
  wordFile(
    `<w:p>${t('See ')}<w:fldSimple w:instr=" REF a ">${t('cell 4')}</w:fldSimple>${t(' or ask')}</w:p><w:p>${t('end')}</w:p><w:sectPr><w:headerReference w:type="default" r:id="rId2"/></w:sectPr>`,
    {
      'word/comments.xml': `<w:comments ${wordNamespaces}><w:comment w:id="7" w:author="Bob"><w:p>${t('bold ', '<w:b/>')}<w:r><w:pict/></w:r>${t('words')}</w:p></w:comment></w:comments>`,
      'word/header1.xml': `<w:hdr ${wordNamespaces}><w:p>${about(7, 'Top')}</w:p></w:hdr>`,
      'word/settings.xml': `<w:settings ${wordNamespaces}>${settings}</w:settings>`,
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/comments.xml': 'wordprocessingml.comments',
        'word/header1.xml': 'wordprocessingml.header',
        'word/settings.xml': 'wordprocessingml.settings',
      }),
      'word/_rels/document.xml.rels': relationships({
        rId1: ['comments', 'comments.xml'],
        rId2: ['header', 'header1.xml'],
        rId3: ['settings', 'settings.xml'],
      }),
    },
  );

/**
 * Settings are XML to put inside the settings part, such as a protection. An error from a record
 * passes through to the caller, which the test of refused edits relies on.
 */
function edited(edits: readonly WordEditRecord[], author = 'Ann', settings = '') {
  const opened = parseDocx(file(settings));
  const session = new WordEditorSession(opened, { author: () => author });
  for (const edit of edits) runRecord(session, edit);
  const { model } = session.document;
  const again = parseDocx(packageForSave(model.package, model.part, opened.package).toBytesView());
  return {
    comments: again.comments,
    said: again.comments.map(each => `${each.author}${each.resolved ? '!' : ''}: ${commentText(each)}`),
    // Gives the raw XML of a saved part, for what the parsed model doesn't show, such as where
    // marks stand.
    part: (name: string) => new TextDecoder().decode(again.package.bytes(name)),
  };
}

test('only the text itself gets comments, written or pasted', () => {
  const session = new WordEditorSession(parseDocx(file()));
  runRecord(session, { op: 'add_comment', paragraph: 0, within: 'See', text: 'where?' });
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 4 } });
  const copied = new OfficePackage(copiedDocument(session.document, session.selection));
  session.openStory(storiesOf(session.document.model).find(({ part }) => /header/.test(part))!);
  // The header is the open story by now, and adding a comment there has to fail.
  assert.throws(() => runRecord(session, { op: 'add_comment', paragraph: 0, text: 'x' }), /text itself/);
  session.run('', pasteDocument(copied));
  const { model, story, paragraphs } = session.document;
  assert.match(paragraphs[0]!.text, /See/);
  // The one reference is that of Bob's own comment: the pasted "See" has come without its comment.
  assert.equal(walk(storedTree(model.package, story.part), 'commentReference').length, 1);
});

test('a comment on text in another story is answered, marked as done and deleted from the body', () => {
  // The first answer gets id 8 and the second 9. Resolving 9 marks Bob's comment as done, because
  // the state belongs to the whole discussion.
  const answered = edited([
    { op: 'answer_comment', comment: '7', text: 'first' },
    { op: 'answer_comment', comment: '8', text: 'second' },
    { op: 'resolve_comment', comment: '9', done: true },
  ]);
  assert.deepEqual(answered.said, ['Bob!: bold words', 'Ann: first', 'Ann: second']);
  // The second record answered 8, itself an answer, yet its parent is the comment that began the
  // discussion: threads are one level deep.
  assert.deepEqual(
    answered.comments.map(each => each.parentId),
    [undefined, '0', '0'],
  );
  const marks = [...answered.part('word/header1.xml').matchAll(/comment(\w+) w:id="(\d)"/g)];
  // The starts gather in front of the text, while behind it each end stands directly before its
  // own reference. Ids 7, 8 and 9 have become 0, 1 and 2.
  assert.deepEqual(
    marks.map(([, kind, id]) => `${kind} ${id}`),
    [
      'RangeStart 0',
      'RangeStart 1',
      'RangeStart 2',
      'RangeEnd 0',
      'Reference 0',
      'RangeEnd 1',
      'Reference 1',
    ].concat(['RangeEnd 2', 'Reference 2']),
  );
  // Deleting the first comment takes its answer along, and no mark of either stays in the header.
  const gone = edited([
    { op: 'answer_comment', comment: '7', text: 'first' },
    { op: 'delete_comments', comments: ['7'] },
  ]);
  assert.deepEqual(gone.said, []);
  assert.doesNotMatch(gone.part('word/header1.xml'), /comment/);
});

test('a field is commented on as a whole, and a caret means its word', () => {
  const body = (edit: Partial<WordEditRecord>) =>
    edited([{ op: 'add_comment', text: 'x', ...edit } as WordEditRecord]).part('word/document.xml');
  // "l 4 or" begins in the middle of the field's "cell 4". The start mark has to stand before the
  // whole field, while the plain text behind it is split after " or".
  assert.match(
    body({ paragraph: 0, within: 'l 4 or' }),
    /RangeStart w:id="1"\/><w:fldSimple.*> or<.*RangeEnd/,
  );
  // Without a paragraph the record goes by the caret, which stands at the beginning of a new
  // session's document. The comment covers "See" without the space behind it.
  assert.match(body({}), /<w:body><w:p><w:commentRangeStart w:id="1"\/><w:r><w:t>See<\/w:t><\/w:r><w:comm/);
});

test('what stays of a comment’s text keeps its look and its pictures', () => {
  const { part, said } = edited([{ op: 'change_comment', comment: '7', text: 'bold new\nwords' }]);
  assert.deepEqual(said, ['Bob: bold new\nwords']);
  // The bold run, the picture and "words" must still follow each other in this order, though "new"
  // and a line break came in between. The s flag lets the dots run across line breaks.
  assert.match(part('word/comments.xml'), /<w:b\/><\/w:rPr><w:t[^>]*>bold .*<w:pict\/>.*>words</s);
});

test('who may only comment changes no letter, and no comment of others', () => {
  const settings = '<w:documentProtection w:edit="comments" w:enforcement="1"/>';
  // Comment 8 is the one that the first record adds, so Ann changes her own here.
  const mine: readonly WordEditRecord[] = [
    { op: 'add_comment', paragraph: 0, within: 'ee', text: 'mine' },
    { op: 'answer_comment', comment: '7', text: 'too' },
    { op: 'change_comment', comment: '8', text: 'mine now' },
  ];
  assert.deepEqual(edited(mine, 'Ann', settings).said, ['Bob: bold words', 'Ann: mine now', 'Ann: too']);
  // The last record names no comments and so would delete Bob's, too.
  const refused: readonly WordEditRecord[] = [
    { op: 'set_text', paragraph: 1, text: 'x' },
    { op: 'format_text', paragraph: 1, bold: true },
    { op: 'change_comment', comment: '7', text: 'not mine' },
    { op: 'delete_comments' },
  ];
  // Every record runs alone on a fresh file, so one refusal can't hide behind another.
  for (const edit of refused) assert.throws(() => edited([edit], 'Ann', settings), /protected/, edit.op);
});

test('comments are counted anew in the saved file, with their marks', () => {
  // The new comments get ids 8 and 9, and 8 is deleted again. The remaining 7 and 9 are saved as 0
  // and 1, without a gap.
  const { comments, part } = edited([
    { op: 'add_comment', paragraph: 1, text: 'a' },
    { op: 'add_comment', paragraph: 0, text: 'b' },
    { op: 'delete_comments', comments: ['8'] },
  ]);
  assert.deepEqual(
    comments.map(({ id, author }) => `${id} ${author}`),
    ['0 Bob', '1 Ann'],
  );
  // Marks have to take the new numbers in every story, or they would point to no comment or to a
  // wrong one.
  assert.match(part('word/document.xml'), /commentReference w:id="1"/);
  assert.match(part('word/header1.xml'), /commentReference w:id="0"/);
});
