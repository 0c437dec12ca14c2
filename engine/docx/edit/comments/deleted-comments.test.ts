/*
 * Checks what becomes of comments when the text under them is deleted, typed over, cut, copied or
 * pasted. The tests build a small file in memory, run commands on it in an editor session and then
 * look at the raw XML of the parts or parse the package again. Most of them share one document
 * with three comments, whose ids, offsets and authors the expected values depend on, so a change
 * to that document has to be followed through the tests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';

const w15 = 'xmlns:w15="http://schemas.microsoft.com/office/word/2012/wordml"';
const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
/**
 * Content can be another call's result, which makes two comments cover the same text with their
 * marks nested.
 */
const about = (id: number, content: string) =>
  `<w:commentRangeStart w:id="${id}"/>${content}<w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r>`;
/**
 * The id becomes the last digit of an eight-digit paraId, so it must stay a single digit to match
 * the entries in commentsExtended.xml. The bookmark and the drawing bring a name and an id of
 * their own, which the paste test checks for duplicates.
 */
const comment = (id: number, author: string, said: string) =>
  `<w:comment w:id="${id}" w:author="${author}"><w:p w14:paraId="0000000${id}"><w:bookmarkStart w:id="9${id}" w:name="at${id}"/>${t(said)}<w:bookmarkEnd w:id="9${id}"/><w:r><w:drawing><wp:inline xmlns:wp="wp"><wp:docPr id="${id}" name="P"/></wp:inline></w:drawing></w:r></w:p></w:comment>`;

/** "ab", "cd", "ef" and "gh", of which "b", and "ef" to "g", have a comment; Bob answers the first one. */
const commented = (
  body = `<w:p>${t('a')}${about(1, about(2, t('b')))}</w:p><w:p>${t('cd')}</w:p><w:p><w:commentRangeStart w:id="3"/>${t('ef')}</w:p><w:p>${t('g')}<w:commentRangeEnd w:id="3"/><w:r><w:commentReference w:id="3"/></w:r>${t('h')}</w:p>`,
) =>
  parseDocx(
    wordFile(body, {
      'word/comments.xml': `<w:comments ${wordNamespaces} xmlns:w14="w14">${comment(1, 'Ann', 'why')}${comment(2, 'Bob', 'so')}${comment(3, 'Ann', 'long')}</w:comments>`,
      'word/commentsExtended.xml': `<w15:commentsEx ${w15}><w15:commentEx w15:paraId="00000001" w15:done="0"/><w15:commentEx w15:paraId="00000002" w15:paraIdParent="00000001" w15:done="0"/></w15:commentsEx>`,
      'word/people.xml': `<w15:people ${w15}><w15:person w15:author="Ann"/><w15:person w15:author="Bob"/></w15:people>`,
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/comments.xml': 'wordprocessingml.comments',
        'word/commentsExtended.xml': 'wordprocessingml.commentsExtended',
        'word/people.xml': 'wordprocessingml.people',
      }),
      'word/_rels/document.xml.rels': relationships({
        rId1: ['comments', 'comments.xml'],
        rId2: [
          'http://schemas.microsoft.com/office/2011/relationships/commentsExtended',
          'commentsExtended.xml',
        ],
        rId3: ['http://schemas.microsoft.com/office/2011/relationships/people', 'people.xml'],
      }),
    }),
  );

/**
 * Both ends are pairs of paragraph index and text offset: [0, 1] to [0, 2] is the "b" of "ab".
 */
const range = (from: [number, number], to: [number, number]): WordSelection => ({
  anchor: { paragraph: from[0], offset: from[1] },
  focus: { paragraph: to[0], offset: to[1] },
});

/**
 * Goes through the saving step and reads the bytes anew, so that the tests see what a file would
 * hold and not the session's state.
 */
function saved(session: WordEditorSession, opened: OfficePackage): OfficePackage {
  const { package: pkg, part } = session.document.model;
  return new OfficePackage(packageForSave(pkg, part, opened).toBytesView());
}

/**
 * An answer gets a third entry, which is true if its parent has the lower number. Exact ids are
 * left out of the comparison, since saving may number comments afresh.
 */
const said = (pkg: OfficePackage) =>
  parseDocx(pkg.toBytesView()).comments.map(({ id, parentId, author, paragraphs }) => [
    paragraphs[0]!.runs.map(run => run.text).join(''),
    author,
    ...(parentId === undefined ? [] : [Number(parentId) < Number(id)]),
  ]);

test('a comment leaves the file with the text that it is about, and so do people of whom nothing is left', () => {
  const long = ['long', 'Ann'];
  const first = [
    ['why', 'Ann'],
    ['so', 'Bob', true],
  ];
  // Per case: its name, the selection, what is typed over it, the comments that stay and the
  // number of people left. "Half of its text" ends at [3, 0], while the third comment reaches to
  // [3, 1] behind "g", so that comment stays.
  const cases: [string, WordSelection, string, unknown[], number][] = [
    ['exactly its text', range([0, 1], [0, 2]), '', [long], 1],
    ['more than its text', range([0, 0], [1, 1]), '', [long], 1],
    ['more than its text typed over', range([0, 0], [1, 1]), 'new', [long], 1],
    ['its text typed over', range([0, 1], [0, 2]), 'new', [...first, long], 2],
    ['half of its text', range([1, 1], [3, 0]), '', [...first, long], 2],
    ['paragraphs between which it begins', range([1, 0], [3, 0]), '', [...first, long], 2],
    ['everything', range([0, 0], [3, 2]), '', [], 0],
  ];
  for (const [name, selection, typed, left, people] of cases) {
    const opened = commented();
    const session = new WordEditorSession(opened);
    session.select(selection);
    session.run('Delete', replaceSelection(typed));
    const pkg = saved(session, opened.package);
    assert.deepEqual(said(pkg), left, name);
    const text = new TextDecoder().decode(pkg.bytes('word/document.xml'));
    // The pattern fits the start, the end and the reference alike, so three hits are due per
    // comment left: 3 when "long" alone remains, 9 when nothing was removed.
    assert.equal(text.match(/commentR/g)?.length ?? 0, left.length * 3, name);
    // With nobody left the part may be missing altogether, which counts as zero people.
    const named = pkg.has('word/people.xml') ? new TextDecoder().decode(pkg.bytes('word/people.xml')) : '';
    assert.equal(named.match(/w15:person /g)?.length ?? 0, people, name);
    session.undo();
    // One undo has to bring back the text, the comments with their thread, and the people.
    assert.deepEqual(said(saved(session, opened.package)), [...first, long], name);
  }
});

test('a comment whose text ends between paragraphs goes and comes whole, too', () => {
  // The end mark is a child of the body here, so going through the paragraphs one by one doesn't
  // meet it.
  const opened = commented(
    `<w:p>${t('x')}<w:commentRangeStart w:id="1"/>${t('a')}</w:p><w:commentRangeEnd w:id="1"/><w:p><w:r><w:commentReference w:id="1"/></w:r>${t('b')}</w:p><w:p>${t('z')}</w:p>`,
  );
  const session = new WordEditorSession(opened);
  // Copied before the deletion, as the paste below needs the comment that the deletion removes.
  const copy = new OfficePackage(copiedDocument(session.document, range([0, 0], [1, 1])));
  session.select(range([0, 0], [2, 0]));
  session.run('Delete', replaceSelection(''));
  // A function, because the document is looked at twice; without any marks the match is null and
  // not an empty list.
  const left = () =>
    new TextDecoder().decode(session.document.package.bytes('word/document.xml')).match(/comment\w+ w:id/g);
  assert.equal(left(), null);
  session.run('Paste', pasteDocument(copy));
  // The slice cuts "comment" in front and " w:id" behind, leaving the kind of mark. The order
  // counts as well.
  assert.deepEqual(
    left()?.map(each => each.slice(7, -5)),
    ['RangeStart', 'RangeEnd', 'Reference'],
  );
});

test('text takes its comments along: those that were cut stay the same, copies are new ones', () => {
  const opened = commented();
  const session = new WordEditorSession(opened);
  const copy = (selection: WordSelection) =>
    pasteDocument(new OfficePackage(copiedDocument(session.document, selection)));
  const marks = () =>
    Array.from(
      new TextDecoder()
        .decode(session.document.package.bytes('word/document.xml'))
        .matchAll(/commentReference w:id="(\d+)"/g),
      ([, id]) => id,
    );
  // Made once, before the cut, and pasted three times: twice below and once into another document.
  const text = copy(range([0, 1], [0, 2]));
  session.select(range([0, 1], [0, 2]));
  session.run('Cut', replaceSelection(''));
  assert.deepEqual(marks(), ['3']);
  // After the cut ids 1 and 2 are free, and the first paste brings them back. The second finds
  // them in use, so its comments become 4 and 5.
  for (const expected of [
    ['1', '2', '3'],
    ['1', '2', '4', '5', '3'],
  ]) {
    session.select(caretAt(1, 2));
    session.run('Paste', text);
    assert.deepEqual(marks().toSorted(), expected.toSorted());
  }
  const written = new TextDecoder().decode(session.document.package.bytes('word/comments.xml'));
  // Comment 1 is there twice by now, but a bookmark name may occur only once in a document.
  assert.equal(written.match(/w:name="at1"/g)?.length, 1);
  const drawings = Array.from(written.matchAll(/<wp:docPr id="(\d+)"/g), ([, id]) => id);
  // Five comments with a drawing each, and no two drawings share an id.
  assert.deepEqual([drawings.length, new Set(drawings).size], [5, 5]);
  const all = said(saved(session, opened.package));
  // Behind the three comments from before stand the two copies, still a question and its answer.
  assert.deepEqual(all.slice(3), [
    ['why', 'Ann'],
    ['so', 'Bob', true],
  ]);
  const other = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  other.run('Paste', text);
  assert.deepEqual(said(other.document.package), all.slice(3));
});

test('a comment covers all that is typed over its text, and nothing typed behind it', () => {
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  for (const step of [{}, { track }]) {
    // From offset 1 the "b" is selected and typed over, so the comment passes to "xyz". From
    // offset 2 the selection is a caret behind "b", and the comment stays on "b" alone.
    for (const [from, expected] of [
      [1, 'xyz'],
      [2, 'b'],
    ] as const) {
      const session = new WordEditorSession(commented());
      session.select(range([0, from], [0, 2]));
      // Letters arrive one command at a time, as from a keyboard; goesOn is false for the first
      // and true for those after it.
      for (const [at, letter] of [...'xyz'].entries())
        session.run('Typing', replaceSelection(letter, { goesOn: at > 0 }), step);
      // Settles the tracked variant, in which the replaced "b" would otherwise still be there, so
      // that both variants can expect the same text.
      session.run('Accept', resolveAll('accept'));
      const covered = session.document.model.blocks[0]!;
      assert.ok(covered.kind === 'paragraph');
      const texts = covered.runs.filter(({ comments }) => comments?.includes('1')).map(({ text }) => text);
      assert.equal(texts.join(''), expected);
    }
  }
});
