/*
 * Writes small Word files as markup strings, opens each in an editing session and checks how
 * tracked changes are listed, walked through and accepted or rejected. The selection carries the
 * control: the code under test looks up the change at it, resolves that one or moves on to the
 * next. Paragraphs are numbered through the whole story, table cells included, so a new cell or
 * paragraph in the markup shifts the expected positions. Within a test the order of steps counts,
 * because each edit or undo starts from what the step before it left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { resolveAll, resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { hasChanges, listedChanges } from './listed-changes.ts';
import { changeHere, nextChangeAnywhere } from './next-change.ts';

/**
 * Ids must stay single digits, since the id is also the last digit of the seconds: 3 gives
 * 00:00:03.
 */
const by = (id: number) => `w:id="${id}" w:author="Ann" w:date="2026-01-01T00:00:0${id}Z"`;
const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const ins = (id: number, text: string) => `<w:ins ${by(id)}>${t(text)}</w:ins>`;
const note = (id: number) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`;
/**
 * The id is fixed at 2, so two shaded cells side by side carry the same mark and are expected as
 * one table change, listed with the text of the first.
 */
const shaded = (text: string) =>
  `<w:tc><w:tcPr><w:shd w:fill="FF0000"/><w:tcPrChange ${by(2)}><w:tcPr/></w:tcPrChange></w:tcPr><w:p>${t(text)}</w:p></w:tc>`;

test('the way through all changes leads through tables, section breaks and notes, and back', () => {
  const notes = [1, 2].map(id => `<w:footnote w:id="${id}"><w:p>${ins(id, 'x')}</w:p></w:footnote>`).join('');
  const file = wordFile(
    `<w:p>${t('a')}${ins(1, 'b')}${note(1)}${note(2)}</w:p>
    <w:tbl><w:tr><w:tc><w:p/></w:tc>${shaded('c')}${shaded('d')}</w:tr></w:tbl><w:p>${t('e')}</w:p>
    <w:sectPr><w:sectPrChange ${by(3)}><w:sectPr/></w:sectPrChange></w:sectPr>`,
    {
      'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${notes}</w:footnotes>`,
      'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  // Each step starts from where the last one landed. Six steps forward pass the five stops and
  // wrap around to the first, and three steps back then go through the notes in reverse to the
  // section break.
  const went = [1, 1, 1, 1, 1, 1, -1, -1, -1].map(step => {
    const next = nextChangeAnywhere(session.document, session.selection, step as 1 | -1)!;
    // The story is opened before the selection is set, because paragraph and offset only have a
    // meaning within one story.
    session.openStory(next.story);
    session.select(next.selection);
    const { paragraph, offset } = next.selection.anchor;
    return `${next.story.address} ${paragraph}.${offset}`;
  });
  // Paragraph 1 is the empty cell and 2 the first shaded one. The section's change stands at the
  // end of "e", which is paragraph 4, offset 1.
  const [text, cell, section] = ['body 0.1', 'body 2.0', 'body 4.1'];
  const [first, second] = ['footnote/1 0.0', 'footnote/2 0.0'];
  assert.deepEqual(went, [text, cell, section, first, second, text, second, first, section]);

  session.openStory({ part: 'word/document.xml', address: 'body' });
  assert.deepEqual(
    listedChanges(session.document).map(({ kind, text }) => [kind, text]),
    [
      ['insertion', 'b'],
      ['table', 'c'],
      ['section', ''],
      ['insertion', 'x'],
      ['insertion', 'x'],
    ],
  );
  session.openStory({ part: 'word/footnotes.xml', address: 'footnote/1' });
  session.select(caretAt(0, 0));
  // Run with a footnote open, this must settle the body and the other note as well, since the
  // check below asks the whole model.
  session.run('Accept', resolveAll('accept'));
  assert.equal(hasChanges(session.document.model), false);
});

test('one decision about a row or column that came or went is one about the text in it', () => {
  // For a whole row the paragraph mark is tracked along with the text; in the column case below
  // only the cell and its text are.
  const marked = (name: string) => `<w:pPr><w:rPr><w:${name} ${by(4)}/></w:rPr></w:pPr>`;
  const said = (name: string, text: string) =>
    `<w:${name} ${by(4)}><w:r><w:${name === 'del' ? 'delText' : 't'}>${text}</w:${name === 'del' ? 'delText' : 't'}></w:r></w:${name}>`;
  const row = (name: string, texts: readonly string[]) =>
    `<w:tr><w:trPr><w:${name} ${by(4)}/></w:trPr>${texts.map(text => `<w:tc><w:p>${marked(name)}${said(name, text)}</w:p></w:tc>`).join('')}</w:tr>`;
  const column = (text: string) =>
    `<w:tc><w:tcPr><w:cellDel ${by(4)}/></w:tcPr><w:p>${said('del', text)}</w:p></w:tc>`;
  const plain = (text: string) => `<w:tc><w:p>${t(text)}</w:p></w:tc>`;
  const first = `<w:tr>${plain('x')}${plain('y')}</w:tr>`;
  const columns = ['a', 'b'].map(text => `<w:tr>${plain('x')}${column(text)}</w:tr>`).join('');
  // Each case gives the rows, the paragraph with the caret, the action and the texts left. The
  // first row holds paragraphs 0 and 1, so carets in 2 and 3 try both cells of the second row. The
  // last empty text is the paragraph behind the table.
  for (const [rows, paragraph, action, left] of [
    [first + row('ins', ['a', 'b']), 3, 'reject', ['x', 'y', '']],
    [first + row('ins', ['a', 'b']), 2, 'accept', ['x', 'y', 'a', 'b', '']],
    [first + row('del', ['a', 'b']), 2, 'reject', ['x', 'y', 'a', 'b', '']],
    [first + row('del', ['a', 'b']), 3, 'accept', ['x', 'y', '']],
    [columns, 1, 'reject', ['x', 'a', 'x', 'b', '']],
    [columns, 3, 'accept', ['x', 'x', '']],
  ] as const) {
    const session = new WordEditorSession(parseDocx(wordFile(`<w:tbl>${rows}</w:tbl><w:p/>`)));
    // The rows serve as the message, so that a failure tells which case it was.
    assert.equal(listedChanges(session.document).length, 1, rows);
    session.select(caretAt(paragraph, 1));
    session.run('', resolveSelected(action));
    assert.deepEqual(
      session.document.paragraphs.map(({ text }) => text),
      left,
    );
    assert.equal(hasChanges(session.document.model), false);
  }
});

test('a deletion over several paragraphs is one change, and looks can be accepted alone', () => {
  const p = (text: string) => `<w:p>${t(text)}</w:p>`;
  const session = new WordEditorSession(
    parseDocx(wordFile(['one', 'two', '', 'three', 'four'].map(p).join(''))),
  );
  const texts = () => session.document.paragraphs.map(({ text }) => text).join('|');
  // Reaches from behind "on" to before "four", so it takes the "e", three whole paragraphs and
  // four paragraph ends. Accepted, that leaves "onfour".
  session.select({ anchor: { paragraph: 0, offset: 2 }, focus: { paragraph: 4, offset: 0 } });
  session.run('', deleteSelection, { track: { author: 'Ann', date: '' } });
  const [change, ...others] = listedChanges(session.document);
  assert.deepEqual([change?.kind, change?.goesOn, others.length], ['deletion', true, 0]);
  // The caret stands in the middle of "three", neither where the deletion begins nor where it
  // ends, and still the whole deletion must go.
  session.select(caretAt(3, 2));
  session.run('', resolveSelected('accept'));
  assert.deepEqual([texts(), hasChanges(session.document.model)], ['onfour', false]);
  session.undo();
  // The selection was read before the accept; it fits again because the undo has brought the
  // tracked deletion back.
  session.select(change!.selection);
  session.run('', resolveSelected('reject'));
  assert.deepEqual([texts(), hasChanges(session.document.model)], ['one|two||three|four', false]);
  session.undo();
  // Adds a tracked look on "fo", outside the deletion, so there is one change of each sort to tell
  // apart.
  session.select({ anchor: { paragraph: 4, offset: 0 }, focus: { paragraph: 4, offset: 2 } });
  runRecord(session, { op: 'format_text', bold: true }, { track: { author: 'Ann', date: '' } });
  session.run('', resolveAll('accept', undefined, 'looks'));
  assert.deepEqual(
    listedChanges(session.document).map(({ kind }) => kind),
    ['deletion'],
  );
});

test('behind one half of a replacement comes the other one, whatever was selected of it', () => {
  const del = `<w:del ${by(1)}><w:r><w:delText>people</w:delText></w:r></w:del>`;
  const file = wordFile(`<w:p>${t('a ')}${del}${ins(2, 'helpers')}${t(' b ')}${ins(3, 'c')}</w:p>`);
  const at = (offset: number) => ({ paragraph: 0, offset });
  // "people" covers offsets 2 to 8 and "helpers" 8 to 15. One case selects the whole deletion, the
  // other only puts a caret inside it.
  const cases = [
    [at(2), at(8)],
    [at(5), at(5)],
  ] as const;
  for (const [anchor, focus] of cases) {
    const session = new WordEditorSession(parseDocx(file));
    session.select({ anchor, focus });
    // The start must be read before the accept, while the deletion is still there. It is 2 in both
    // cases; once "people" is gone, "helpers" covers 2 to 9. A search from the old caret at 5
    // would pass over it and find "c".
    const { start } = changeHere(session.document, session.selection);
    session.run('Accept', resolveSelected('accept'));
    const next = nextChangeAnywhere(session.document, { anchor: start, focus: start }, 1);
    assert.deepEqual(next?.selection, { anchor: at(2), focus: at(9) });
  }
  // Who leaves the deletion and takes the insertion isn't led back.
  const session = new WordEditorSession(parseDocx(file));
  // Offset 8 ends the deletion and begins the insertion; the change that begins there counts.
  assert.deepEqual(changeHere(session.document, { anchor: at(8), focus: at(15) }).start, at(8));
});

test('what several people changed at one place is listed and resolved one by one', () => {
  const from = (author: string, id: number) => by(id).replace('Ann', author);
  // The former properties are empty, so a reject takes away what is set now, such as bold or
  // centering.
  const was = (name: string, author: string, id: number) =>
    `<w:${name}Change ${from(author, id)}><w:${name}/></w:${name}Change>`;
  const bold = (text: string) => `<w:r><w:rPr><w:b/>${was('rPr', 'Bob', 2)}</w:rPr><w:t>${text}</w:t></w:r>`;
  // The plain "b" parts Bob's bold into two looks, while Ann's insertion runs through all three
  // letters.
  const written = `<w:ins ${from('Ann', 1)}>${bold('a')}${t('b')}${bold('c')}</w:ins>`;
  const cell = `<w:tcPr><w:shd w:fill="FF0000"/>${was('tcPr', 'Bob', 4)}</w:tcPr>`;
  const centered = `<w:pPr><w:jc w:val="center"/>${was('pPr', 'Cleo', 5)}</w:pPr>`;
  const table = `<w:tbl><w:tblPr><w:jc w:val="center"/>${was('tblPr', 'Ann', 3)}</w:tblPr><w:tr><w:tc>${cell}<w:p>${centered}${t('d')}</w:p></w:tc></w:tr></w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${written}</w:p>${table}<w:p/>`)));
  const left = () =>
    listedChanges(session.document).map(({ kind, text, author }) => `${author} ${kind} ${text}`);
  assert.deepEqual(left(), [
    ...['Ann insertion abc', 'Bob look a', 'Bob look c'],
    ...['Cleo paragraph ', 'Ann table d', 'Bob table d'],
  ]);
  // Passing the authors on keeps Bob's looks when Ann's insertion around them is accepted. At
  // least one change must remain after each call, as the next one is selected without a check.
  const settle = (action: 'accept' | 'reject') => {
    const { start, authors } = changeHere(session.document, session.selection);
    session.run('Review', resolveSelected(action, authors));
    session.select(nextChangeAnywhere(session.document, { anchor: start, focus: start }, 1)!.selection);
  };
  session.select(listedChanges(session.document)[0]!.selection);
  settle('accept');
  assert.deepEqual(left().slice(0, 3), ['Bob look a', 'Bob look c', 'Cleo paragraph ']);
  settle('reject');
  assert.deepEqual(left().slice(0, 2), ['Bob look c', 'Cleo paragraph ']);
  settle('accept');
  settle('reject');
  assert.deepEqual(left(), ['Ann table d', 'Bob table d']);
  settle('reject');
  assert.deepEqual(left(), ['Bob table d']);
  // Bob's change to the cell is still open, so its fill stays. Both centerings were rejected, the
  // paragraph's and the table's, so no trace of them may be left.
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  assert.match(xml, /<w:t>a<\/w:t><\/w:r><w:r><w:t>b<.*<w:b\/><\/w:rPr><w:t>c<.*w:fill="FF0000"/);
  assert.doesNotMatch(xml, /w:jc/);
});

test('fields that came or went are listed and resolved one by one, also those that show nothing', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = (text: string, name = 'instrText') => `<w:r><w:${name}>${text}</w:${name}></w:r>`;
  // Each piece gets an insertion element of its own, so the date field is spread over five of them
  // and must still count as one change.
  const ins = (...content: string[]) => content.map(each => `<w:ins ${by(1)}>${each}</w:ins>`).join('');
  const del = (content: string) => `<w:del ${by(2).replace('Ann', 'Bob')}>${content}</w:del>`;
  const body = `<w:p>${[
    ...[t('one '), ins(mark('begin'), code('DATE'), mark('separate'), t('today'), mark('end')), t(' two')],
    ...[ins(mark('begin') + code('XE "two"') + mark('end')), del('<w:r><w:delText>!</w:delText></w:r>')],
    ...[t(' three'), del(mark('begin') + code('NEXT', 'delInstrText') + mark('end')), t('.')],
  ].join('')}</w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const told: string[] = [];
  for (;;) {
    const [change] = listedChanges(session.document);
    // Four changes are expected; the limit ends the loop after five, should a reject leave its
    // change in place.
    if (!change || told.length > 4) break;
    told.push(`${change.kind} ${change.object ?? change.text}`);
    session.select(change.selection);
    // The insertion of the XE field and Bob's deletion of "!" touch, so the author is named to
    // settle just the one listed.
    session.run('Reject', resolveSelected('reject', [change.author]));
  }
  assert.deepEqual(told, ['insertion today', 'insertion XE "two"', 'deletion !', 'deletion NEXT']);
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  // The blank after the name keeps the pattern from matching w:instrText, which the restored NEXT
  // field rightly has.
  assert.doesNotMatch(xml, /w:(?:ins|del) |XE|DATE/);
  assert.match(xml, /<w:instrText>NEXT/);
});
