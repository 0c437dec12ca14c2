import assert from 'node:assert/strict';
import { test } from 'node:test';
import { insertNote } from '#docx/edit/notes/insert-note.ts';
import { setUpNotes } from '#docx/edit/notes/note-options.ts';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { setHyphenation } from './hyphenation.ts';

test('what is said of notes and hyphens stands where other programs look for it', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/><w:sectPr><w:cols/></w:sectPr>')));
  session.run('Note', insertNote('footnote'));
  session.run('Notes', setUpNotes('footnote', { columns: 2, start: 3, position: 'beneathText' }));
  session.run('Notes', setUpNotes('footnote', { format: 'upperLetter' }));
  session.run('Notes', setUpNotes('endnote', { position: 'sectEnd' }));
  session.run('Hyphens', setHyphenation({ automatic: true, capitals: false, zone: 20, limit: 2 }));
  const text = (part: string) => new TextDecoder().decode(session.document.package.bytes(`word/${part}.xml`));
  assert.match(text('document'), /<w:document[^>]* mc:Ignorable="w15"/);
  const columns = '<w15:footnoteColumns w15:val="2"/>';
  assert.match(
    text('document'),
    new RegExp(
      `<w:sectPr><w:footnotePr><w:pos w:val="beneathText"/><w:numFmt w:val="upperLetter"/><w:numStart w:val="3"/></w:footnotePr><w:cols/>${columns}</w:sectPr>`,
    ),
  );
  assert.match(text('settings'), /<w:endnotePr><w:pos w:val="sectEnd"\/>/);
  const { model } = session.document;
  assert.deepEqual([model.notes[0]?.label, model.notes[0]?.columns], ['C', { count: 2 }]);
  const { autoHyphenation, hyphenateCaps, hyphenationZone, consecutiveHyphenLimit } = model;
  assert.deepEqual(
    [autoHyphenation, hyphenateCaps, hyphenationZone, consecutiveHyphenLimit],
    [true, false, 20, 2],
  );
});
