/*
 * Checks that lines kept from an earlier layout equal those broken afresh once list numbers have
 * shifted. One `WordPages` lives through all edits and is updated after each, while a second one
 * is built from the same model every time. Their first pages must match in full.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';

test('list items behind a new one show their new numbers where a whole layout has them', () => {
  // Starting at 7 makes the five items run to 11, so the edits shift some labels at equal length,
  // as 10 to 11, and others from one digit to two, as 9 to 10, where old lines can't be reused.
  const numbering = `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="7"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/><w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
  const item = (text: string) =>
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
  // Relabelling changes the first line alone and hands on the others, so each item needs a second
  // one.
  const words =
    'with enough words behind it to fill a little more than a single line of the page on which it stands, and then some';
  const file = wordFile(
    ['one', 'two', 'three', 'four', 'five'].map(text => item(`${text} ${words}`)).join(''),
    {
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/numbering.xml': 'wordprocessingml.numbering',
      }),
      'word/_rels/document.xml.rels': relationships({ rId1: ['numbering', 'numbering.xml'] }),
      'word/numbering.xml': numbering,
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  const pages = new WordPages(session.document.model, simpleMeasurer);
  // Without this first layout there would be no earlier lines to reuse.
  pages.layOut();
  for (let step = 0; step < 3; step++) {
    session.select(caretAt(0, 3));
    session.run('Enter', newParagraph);
    pages.update(session.document.model);
    pages.layOut();
    const whole = new WordPages(session.document.model, simpleMeasurer);
    whole.layOut();
    assert.deepEqual(pages.scene(0), whole.scene(0));
  }
});
