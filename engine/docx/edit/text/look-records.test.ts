/*
 * Checks that tracked look changes by two reviewers can be settled independently of each other.
 * Each case applies one edit as Ann and one as Bert to a fresh document, then accepts or rejects
 * by author. The resulting body must equal that of a document where only the surviving edit was
 * made, without tracking. Bodies are compared as normalized XML text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { listedChanges } from '#docx/edit/review/listed-changes.ts';
import { type ReviewAction, resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { tableXml } from '#test-support/documents/word-tables.ts';
import { wordFile } from '#test-support/office-file.ts';

type Edit = Parameters<typeof runRecord>[1];

/**
 * The seconds come from the length of the name: Ann gets 03 and Bert 04, so Bert's change is the
 * later one. A name of ten letters or more would break the date.
 */
const by = (author: string) => ({ track: { author, date: `2026-01-01T00:00:0${author.length}Z` } });
const open = () =>
  new WordEditorSession(
    parseDocx(wordFile(`<w:p><w:r><w:t>Some text</w:t></w:r></w:p>${tableXml('a b')}<w:p/>`)),
  );
/**
 * Evens out differences that don't matter here: empty elements, empty properties and space
 * attributes. Matches don't overlap, so of three alike runs in a row only the first two are
 * joined.
 */
const bodyOf = ({ document }: WordEditorSession) =>
  new TextDecoder()
    .decode(document.package.bytes('word/document.xml'))
    .replace(/^.*<w:body>/s, '')
    .replaceAll(/<w:(\w+)><\/w:\1>|<w:(?:[rp]Pr|t[rc]Pr|tblPr)\/>| xml:space="preserve"/g, '')
    // Text that was parted for a look may stay so.
    .replaceAll(/(<w:r>(?:<w:rPr>.*?<\/w:rPr>)?<w:t>)([^<]*)<\/w:t><\/w:r>\1/g, '$1$2');

test('two reviewers change one look, and each change is accepted and rejected alone', () => {
  const cases: Record<string, readonly [Edit, Edit]> = {
    'other properties': [
      { op: 'format_text', paragraph: 0, bold: true },
      { op: 'format_text', paragraph: 0, italic: true },
    ],
    'the same one': [
      { op: 'format_text', paragraph: 0, color: '#ff0000' },
      { op: 'format_text', paragraph: 0, color: '#0000ff' },
    ],
    'a part of the text': [
      { op: 'format_text', paragraph: 0, bold: true },
      { op: 'format_text', paragraph: 0, within: 'text', size: 20 },
    ],
    paragraphs: [
      { op: 'format_paragraphs', paragraph: 0, align: 'center' },
      { op: 'format_paragraphs', paragraph: 0, after: 20 },
    ],
    cells: [
      { op: 'shade_cells', paragraph: 1, fill: '#ff0000' },
      { op: 'turn_cells', paragraph: 1, direction: 'btLr' },
    ],
  } as never;
  for (const [name, [anns, berts]] of Object.entries(cases)) {
    // Built anew for every check, since settling changes the session's document.
    const reviewed = () => {
      const session = open();
      runRecord(session, anns, by('Ann'));
      runRecord(session, berts, by('Bert'));
      return session;
    };
    const listed = listedChanges(reviewed().document).map(({ author }) => author);
    assert.deepEqual(listed, ['Ann', 'Bert'], name);
    // Steps run in the order given; one without an author applies to whatever records are left.
    const after = (...steps: readonly (readonly [ReviewAction, string?])[]) => {
      const session = reviewed();
      for (const [action, author] of steps)
        session.run('Review', resolveAll(action, author === undefined ? undefined : [author]));
      return bodyOf(session);
    };
    for (const [kept, author, other] of [
      [anns, 'Ann', 'Bert'],
      [berts, 'Bert', 'Ann'],
    ] as const) {
      // For the same color, Bert alone gives blue, so rejecting Ann's red beneath it must leave
      // blue too.
      const alone = open();
      runRecord(alone, kept);
      const expected = bodyOf(alone);
      assert.equal(after(['accept', author], ['reject']), expected, `${name}: only ${author}'s accepted`);
      assert.equal(after(['reject', other], ['accept']), expected, `${name}: only ${other}'s rejected`);
    }
    assert.equal(after(['reject']), bodyOf(open()), `${name}: nobody's`);
  }
});
