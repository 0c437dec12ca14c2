/*
 * Drives WordEditorSession over small documents built in memory and over sample files, and
 * compares paragraphs, selection, names of steps and stored XML with what is expected. A test
 * parses a file, puts the caret somewhere, runs commands or records and often takes them back,
 * since undo has to restore text and caret together. Paragraphs are numbered from 0 within the
 * open story, with those in table cells counted in. Tests that build a session make their own, so
 * none depends on the order in which they run.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { writtenLanguage } from '#docx/edit/document/paragraph-models.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { storyOf } from '#docx/edit/document/story-name.ts';
import { insertNote } from '#docx/edit/notes/insert-note.ts';
import { insertShape } from '#docx/edit/objects/shapes/new-shape.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import { tracksMoves } from '#docx/edit/review/tracked-kinds.ts';
import { insertTable } from '#docx/edit/tables/commands/create-table.ts';
import { nextCell } from '#docx/edit/tables/commands/rows.ts';
import { deleteTo } from '#docx/edit/typing/delete-text.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { replaceAll } from '#docx/edit/typing/replace-all.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { sampleFiles } from '#test-support/samples.ts';
import { WordEditorSession } from './editor-session.ts';
import { runInTexts, runRecord } from './run-record.ts';

/**
 * Reads the XML as it is stored in the package, so that a check sees the markup itself and not the
 * model made from it.
 */
const text = (pkg: OfficePackage, part = 'word/document.xml') => new TextDecoder().decode(pkg.bytes(part));

test('an edit changes one paragraph of the file and nothing else', () => {
  // Two blanks, single quotes, an unknown element, a comment and a line break behind the paragraph
  // would all be lost or changed if the XML were written anew from a model. The same paragraph
  // stands on both sides of the edited one.
  const odd = "<w:p  w:rsidR='1'><w:unknown a = 'b'/><w:r><w:t>one</w:t></w:r><!-- kept --></w:p>\n";
  const file = wordFile(`${odd}<w:p><w:r><w:t>two</w:t></w:r></w:p>${odd}`, { 'other.bin': 'as it was' });
  const session = new WordEditorSession(parseDocx(file));
  session.select(caretAt(1, 3));
  session.run('Typing', replaceSelection('!'));
  const saved = new OfficePackage(session.document.package.toBytesView());
  const before = new OfficePackage(file);
  // The expected file is the old one with a single word exchanged, so any other difference in the
  // part fails here.
  assert.equal(text(saved), text(before).replace('two', 'two!'));
  assert.equal(text(saved, 'other.bin'), 'as it was');
});

test('typing on is one step with a name, until the caret goes elsewhere', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/><w:p/>')));
  const type = (letters: string) => {
    // Each letter is a run of its own; the shared `joins` makes one step of those that follow each
    // other.
    for (const letter of letters) session.run('Typing', replaceSelection(letter), { joins: 'typing' });
  };
  type('abc');
  // Moving the caret ends the step. Without that, 'd' would join 'abc' and the first undo would
  // take all four letters.
  session.select(caretAt(1, 0));
  type('d');
  const texts = () => session.document.paragraphs.map(paragraph => paragraph.text);
  assert.deepEqual(texts(), ['abc', 'd']);
  session.undo();
  assert.deepEqual([texts(), session.undoName, session.redoName], [['abc', ''], 'Typing', 'Typing']);
  session.undo();
  assert.deepEqual([texts(), session.undoName], [['', ''], undefined]);
  session.redo();
  // Doing a step again also brings back the caret behind its text, at offset 3 of 'abc'.
  assert.deepEqual([texts(), session.selection], [['abc', ''], caretAt(0, 3)]);
});

test('changes go on being tracked, however much is taken back', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const isTracking = () => tracksChanges(session.document.model);
  session.run('Typing', replaceSelection('a'));
  runRecord(session, { op: 'track_changes', on: true });
  runRecord(session, { op: 'track_moves', on: false });
  // Switching the settings leaves no step, so the last one to take back is still the typed 'a'.
  assert.equal(session.undoName, 'Typing');
  session.run('Typing', replaceSelection('b'));
  // Only the two typed letters can be taken back, so the third undo gives false. The text is empty
  // then, while both settings stay as the records left them.
  const seen = [session.undo(), session.undo(), session.undo()];
  assert.deepEqual(
    [seen, session.document.paragraphs[0]!.text, isTracking(), tracksMoves(session.document.model)],
    [[true, true, false], '', true, false],
  );
  session.redo();
  // The setting is turned off between two redos: the second must still find its step, and must not
  // turn tracking on again.
  runRecord(session, { op: 'track_changes', on: false });
  session.redo();
  assert.deepEqual([session.document.paragraphs[0]!.text, isTracking()], ['ab', false]);
});

test('each cell that was typed into is a step of its own', () => {
  const cells = '<w:tc><w:p/></w:tc>'.repeat(2);
  const session = new WordEditorSession(parseDocx(wordFile(`<w:tbl><w:tr>${cells}</w:tr></w:tbl><w:p/>`)));
  const type = (text: string) => session.run('Typing', replaceSelection(text), { joins: 'typing' });
  type('a');
  // Both letters are typed with the same `joins`, and only the way into the next cell parts them.
  // If they were one step, the single undo below would take the 'a' along.
  session.run('Insert Row', nextCell(1));
  type('b');
  session.undo();
  assert.equal(session.document.paragraphs[0]!.text, 'a');
});

test('text goes on in its language, and all of it takes on another one', () => {
  const german = '<w:r><w:rPr><w:lang w:val="de-DE"/></w:rPr><w:t>eins</w:t></w:r>';
  const listed = '<w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>';
  const languageOf = (session: WordEditorSession) => {
    // Types before it asks, so the answer is the language that new text gets at the caret, not the
    // one of text that stood there.
    session.run('Typing', replaceSelection('typed'));
    return writtenLanguage(session.document, session.selection.focus);
  };
  const item = new WordEditorSession(parseDocx(wordFile(`<w:p>${listed}${german}</w:p>`)));
  item.select(caretAt(0, 4));
  item.run('Enter', newParagraph);
  assert.equal(languageOf(item), 'de-DE');

  const letter = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p/>')));
  // The second paragraph is empty and has no run that could hold a language, so this shows whether
  // it keeps the choice for text that is typed later.
  letter.select({ anchor: caretAt(0, 0).anchor, focus: caretAt(1, 0).focus, whole: true });
  runRecord(letter, { op: 'format_text', language: 'fr-FR' });
  letter.select(caretAt(1, 0));
  assert.equal(languageOf(letter), 'fr-FR');

  // Each command makes a new place to write in, a cell, a text box or a note, and the German
  // around it has to be found inside that place. The note is stored in a part of its own; where no
  // part is given, text() reads the main document.
  for (const [command, place, part] of [
    [insertTable(1, 1), /<w:tc>.*de-DE.*<\/w:tc>/],
    [insertShape({ width: 90, height: 90 }), /<w:txbxContent>.*de-DE.*<\/w:txbxContent>/],
    [insertNote('footnote'), /de-DE/, 'word/footnotes.xml'],
  ] as const) {
    const lease = new WordEditorSession(parseDocx(wordFile(`<w:p>${german}</w:p>`)));
    lease.select(caretAt(0, 4));
    lease.run('New', command);
    assert.match(text(lease.document.package, part), place);
  }
});

test('typing goes on where most of a text was replaced', () => {
  const lines = Array.from({ length: 12 }, (_, at) => `<w:p><w:r><w:t>line ${at}</w:t></w:r></w:p>`);
  const session = new WordEditorSession(parseDocx(wordFile(lines.join(''))));
  session.select({ anchor: { paragraph: 2, offset: 0 }, focus: { paragraph: 11, offset: 7 } });
  // The second letter shows whether the caret is right after so much went: it must stand behind
  // the 'o', in a paragraph whose number is still 2.
  for (const letter of 'on') session.run('Typing', replaceSelection(letter));
  assert.deepEqual(
    session.document.paragraphs.map(paragraph => paragraph.text),
    ['line 0', 'line 1', 'on'],
  );
});

/** Some samples aren't documents at all, or damaged on purpose. */
function readable(bytes: Uint8Array): WordDocumentModel | undefined {
  // A file that can't be parsed gives undefined and is passed over, so the samples may hold broken
  // ones.
  try {
    return parseDocx(bytes);
  } catch {
    return undefined;
  }
}

/**
 * Walks the blocks in reading order and into the cells of tables, nested ones too, and gives the
 * address and the text of each paragraph. It is the measure for the list that the session keeps by
 * itself.
 */
function* paragraphsOf(blocks: readonly WordBlock[]): Generator<readonly [string, string]> {
  for (const block of blocks) {
    if (block.kind === 'table') {
      for (const cell of block.rows.flatMap(row => row.cells))
        yield* paragraphsOf(cell.blocks ?? cell.paragraphs);
      continue;
    }
    // Markers of lists are runs here but no text of the paragraph; with them, the texts would
    // differ from those in the editor.
    const runs = block.runs.filter(run => !run.numberingMarker && !run.numberingMarkerTab);
    yield [block.source.address, runs.map(run => run.text).join('')];
  }
}

test('editor and pages name and count the text of real documents alike', () => {
  for (const file of sampleFiles('docx', 'docm', 'dotx')) {
    const model = readable(readFileSync(file));
    if (!model) continue;
    const shown = new Map(paragraphsOf(model.blocks));
    const { paragraphs } = new WordEditorSession(model).document;
    const edited = paragraphs.map(({ id, text }) => [id, text] as const);
    // Only paragraphs that both sides know are compared, by their address.
    for (const [id, own] of edited)
      if (shown.has(id)) assert.equal(own, shown.get(id), `${basename(file)} ${id}`);
    // Without this the loop above could pass by comparing nothing. At least one paragraph must be
    // shared, unless the pages show none, where the minimum is 0.
    assert.ok(edited.filter(([id]) => shown.has(id)).length >= Math.min(1, shown.size), basename(file));
  }
});

test('a new paragraph in a long cell leaves those behind it alone, whatever is taken back and done again', () => {
  const items = Array.from({ length: 60 }, (_, at) => `<w:p><w:r><w:t>item ${at}</w:t></w:r></w:p>`).join('');
  const row = (cell: string) => `<w:tr><w:tc>${cell}</w:tc><w:tc><w:p/></w:tc></w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>${row('<w:p/>')}${row(items)}</w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p/>${table}<w:p/>`)));
  // Behind the last item come only the empty paragraph of the second cell and the one after the
  // table, so the item is third from the end, however many stand before it.
  const lastItem = () => [...paragraphsOf(session.document.model.blocks)].at(-3)!;
  const [address] = lastItem();
  let seed = 5;
  // A generator with a fixed start makes each run of the test take the same steps, so a failure
  // can be repeated. The first number is 5 × 48271 = 241355, and its rest by 60 is 35, which puts
  // the caret into paragraph 38. The products stay below 2^53 and thus exact.
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below;
  for (let step = 0; step < 80; step++) {
    // Paragraph 0 stands before the table and 1 and 2 are the cells of the first row, so the items
    // begin at 3.
    session.select(caretAt(3 + random(60), 3));
    const edit = random(5);
    if (edit === 0) session.undo();
    else if (edit === 1) session.redo();
    else if (edit === 2) session.run('Typing', replaceSelection('x'));
    else if (edit === 3) session.run('Deleting', deleteTo(caretAt(3 + random(60), 2).focus));
    else session.run('Enter', newParagraph);
    const { model, paragraphs } = session.document;
    const edited = paragraphs.map(({ id, text }) => [id, text]);
    // The session's list has to equal one gathered afresh from the blocks after each step, ids and
    // texts alike, also where an undo or redo had nothing to do.
    assert.deepEqual(edited, [...paragraphsOf(model.blocks)], `step ${step}`);
  }
  // undo gives false once no step is left, which ends the loop.
  while (session.undo());
  session.select(caretAt(10, 3));
  session.run('Enter', newParagraph);
  // A paragraph was added in item 7, far in front of the last one, which must keep its address all
  // the same.
  assert.deepEqual(lastItem(), [address, 'item 59']);
});

test('the oldest steps go when the history is full', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')), { history: { steps: 2 } });
  // Without `joins` each letter is a step. Of the three only 'b' and 'c' fit into a history of
  // two, so 'a' can't be taken back any more.
  for (const letter of 'abc') session.run(letter, replaceSelection(letter));
  while (session.undo());
  assert.equal(session.document.paragraphs[0]!.text, 'a');
});

test('deleting letter by letter goes on through tracked text', () => {
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  const file = wordFile('<w:p><w:r><w:t>abcd</w:t></w:r></w:p>');
  const deleted = (from: number, by: number) => {
    const session = new WordEditorSession(parseDocx(file));
    session.select(caretAt(0, from));
    for (let letter = 0; letter < 2; letter++) {
      // The caret is read anew for each letter, as the session decides where it stands after a
      // tracked deletion.
      const { offset } = session.selection.focus;
      session.run('Deleting', deleteTo({ paragraph: 0, offset: offset + by }), { track });
    }
    // Tracked deletions stay in the file as w:delText, so the struck letters can be read from
    // there.
    return text(session.document.package)
      .match(/(?<=<w:delText>)[^<]*/g)!
      .sort()
      .join('');
  };
  // Both letters are one change.
  assert.equal(deleted(3, -1), 'bc');
  // Forwards from offset 1 the same two letters go as backwards from offset 3.
  assert.equal(deleted(1, 1), 'bc');
});

test('a text box that is stored twice is edited in both', () => {
  const names =
    'xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006" xmlns:wps="http://schemas.microsoft.com/office/word/2010/wordprocessingShape" xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:v="urn:schemas-microsoft-com:vml"';
  const content = '<w:txbxContent><w:p><w:r><w:t>old</w:t></w:r></w:p></w:txbxContent>';
  const drawing = `<w:drawing><wp:inline><wp:extent cx="914400" cy="914400"/><a:graphic><a:graphicData><wps:wsp><wps:txbx>${content}</wps:txbx></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing>`;
  const old = `<w:pict><v:shape><v:textbox>${content}</v:textbox></v:shape></w:pict>`;
  // The same box stands in the drawing for newer programs and in the older form as the fallback.
  // If only one were edited, programs would show different texts for one document.
  const body = `<w:p><w:r><mc:AlternateContent ${names}><mc:Choice Requires="wps">${drawing}</mc:Choice><mc:Fallback>${old}</mc:Fallback></mc:AlternateContent></w:r></w:p>`;
  const model = parseDocx(wordFile(body));
  const session = new WordEditorSession(model);
  // The story is found through the source of the box's first paragraph, and from then on paragraph
  // 0 is the one in the box.
  session.openStory(storyOf(model.textBoxes[0]!.paragraphs[0]!.source));
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 3 } });
  session.run('Typing', replaceSelection('new'));
  assert.deepEqual(text(session.document.package).match(/(?<=<w:t>)\w+/g), ['new', 'new']);
});

test('typing over a whole paragraph leaves the next one alone, and deleting takes its end along', () => {
  const over = (typed: string) => {
    const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>one</w:t></w:r></w:p><w:p/>')));
    // The selection ends at the start of the second paragraph and so includes the end of the
    // first. Typing has to keep that end, which leaves two paragraphs; deleting takes it, which
    // leaves one.
    session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 0 } });
    session.run('Typing', replaceSelection(typed));
    return session.document.paragraphs.map(({ text }) => text);
  };
  assert.deepEqual([over('new'), over('')], [['new', ''], ['']]);
});

test('text is replaced in all stories of a document, as one step', () => {
  const footnote = '<w:footnote w:id="1"><w:p><w:r><w:t>old note</w:t></w:r></w:p></w:footnote>';
  const file = wordFile(
    `<w:p><w:r><w:t>old</w:t></w:r><w:r><w:footnoteReference w:id="1"/></w:r></w:p><w:sectPr><w:headerReference w:type="default" r:id="rId1"/></w:sectPr>`,
    {
      'word/header1.xml': `<w:hdr ${wordNamespaces}><w:p><w:r><w:t>old head</w:t></w:r></w:p></w:hdr>`,
      'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${footnote}</w:footnotes>`,
      'word/_rels/document.xml.rels': relationships({
        rId1: ['header', 'header1.xml'],
        rId2: ['footnotes', 'footnotes.xml'],
      }),
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  // One command for each of the three stories; “old” is at 0 to 3 in all of them.
  const edits = storiesOf(session.document.model).map(story => ({
    story,
    command: replaceAll([{ paragraph: 0, start: 0, end: 3 }], 'new'),
  }));
  session.runInStories('Replace All', edits);
  const texts = () =>
    ['document', 'header1', 'footnotes'].map(part =>
      /(?<=<w:t>)[^<]*/.exec(text(session.document.package, `word/${part}.xml`)),
    );
  assert.deepEqual(texts().flat(), ['new', 'new head', 'new note']);
  // A single undo has to bring back all three parts, which shows that they were changed in one
  // step.
  session.undo();
  assert.deepEqual(texts().flat(), ['old', 'old head', 'old note']);
});

test('whoever writes in a text box stays there while other text changes', () => {
  const box =
    '<w:r><w:pict><v:shape><v:textbox><w:txbxContent><w:p><w:r><w:t>box</w:t></w:r></w:p></w:txbxContent></v:textbox></v:shape></w:pict></w:r>';
  const session = new WordEditorSession(
    parseDocx(wordFile(`<w:p><w:r><w:t>a</w:t></w:r></w:p><w:p>${box}</w:p>`)),
  );
  // The address leads through the second paragraph of the body, its first run and the first box in
  // it.
  session.openStory({ part: 'word/document.xml', address: 'body/1/r/0/txbx/0' });
  session.select(caretAt(0, 2));
  const story = { part: 'word/document.xml', address: 'body' };
  // The second text puts a new paragraph in front of the one with the box, so the box gets another
  // address while it is open. Both its text and the caret at offset 2 have to stay.
  for (const added of ['new ', 'line\n']) {
    session.runInStories('', [{ story, command: replaceSelection(added) }]);
    assert.deepEqual([session.document.paragraphs[0]!.text, session.selection.focus.offset], ['box', 2]);
  }
});

test('the text of boxes is formatted as a whole, while the caret stays in the text around them', () => {
  const box = (words: string) =>
    `<w:r><w:pict><v:shape><v:textbox><w:txbxContent><w:p><w:r><w:t>${words}</w:t></w:r></w:p></w:txbxContent></v:textbox></v:shape></w:pict></w:r>`;
  const session = new WordEditorSession(
    parseDocx(wordFile(`<w:p><w:r><w:t>around</w:t></w:r>${box('one')}${box('two')}</w:p>`)),
  );
  session.select(caretAt(0, 3));
  // Without the body, only the two boxes are left to format.
  const boxes = storiesOf(session.document.model).filter(({ address }) => address !== 'body');
  runInTexts(session, { op: 'format_text', bold: true }, boxes);
  const bold = /<w:rPr><w:b\/>.*?<\/w:rPr><w:t>(\w+)/g;
  // “around” would be listed too if the bold had reached the text outside the boxes.
  assert.deepEqual(
    [...text(session.document.package).matchAll(bold)].map(([, words]) => words),
    ['one', 'two'],
  );
  assert.deepEqual(session.selection, caretAt(0, 3));
  session.undo();
  // Nothing is left after one undo, so both boxes were formatted in one step.
  assert.equal(session.undoName, undefined);
});

test('the caret finds a place in the text that became shorter while a note was open', () => {
  const note = '<w:footnote w:id="1"><w:p><w:r><w:t>note</w:t></w:r></w:p></w:footnote>';
  const file = wordFile(
    '<w:p><w:r><w:t>a</w:t></w:r><w:r><w:footnoteReference w:id="1"/></w:r></w:p><w:p><w:r><w:t>last</w:t></w:r></w:p>',
    {
      'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${note}</w:footnotes>`,
      'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  const { story } = session.document;
  // This caret, behind “last”, is what the session has for the body when the note opens.
  session.select(caretAt(1, 4));
  session.openStory({ part: 'word/footnotes.xml', address: 'footnote/1' });
  // The paragraph loses its four letters while the note is open, so offset 4 no longer exists and
  // the caret has to come back at 0.
  const everything = replaceAll([{ paragraph: 1, start: 0, end: 4 }], '');
  session.runInStories('', [{ story, command: everything }]);
  session.openStory(story);
  assert.deepEqual(session.selection, caretAt(1, 0));
});

test('a document without text can be typed into', () => {
  // The body holds only its section properties and no paragraph at all, yet the session must offer
  // a place for the caret.
  const session = new WordEditorSession(parseDocx(wordFile('<w:sectPr/>')));
  session.run('Typing', replaceSelection('a'));
  // The new paragraph has to stand in front of w:sectPr, which is the last element of a body.
  assert.match(text(session.document.package), /<w:body><w:p><w:r><w:t>a<\/w:t><\/w:r><\/w:p><w:sectPr\/>/);
  session.undo();
  // Also after the undo there is one paragraph to write in.
  assert.equal(session.document.paragraphs.length, 1);
});

test('each of thousands of new paragraphs has an id of its own', () => {
  const names = 'xmlns:w14="http://schemas.microsoft.com/office/word/2010/wordml"';
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p ${names} w14:paraId="00000001"/>`)));
  // 5000 line breaks part the text into 5001 paragraphs, the first of which has an id already.
  session.run('Typing', replaceSelection('\n'.repeat(5000)));
  // An id is eight hexadecimal digits below 80000000, so the first digit goes from 0 to 7. An id
  // out of this range isn't matched, and the count below would fall short, just as with one given
  // twice.
  const ids = text(session.document.package).match(/(?<=paraId=")[0-7][0-9A-F]{7}(?=")/g)!;
  assert.equal(new Set(ids).size, 5001);
});
