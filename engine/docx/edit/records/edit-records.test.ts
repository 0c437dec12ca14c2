// Every edit of the table, as scripts and the agent ask for it: done, saved, read again, taken back.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readsAlike } from '#docx/edit/review/taken-back.ts';
import { UnmarkedEditError } from '#docx/edit/review/unmarked-edit.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { wordText } from '#docx/output/text/word-text.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import '#test-support/documents/chart-workbooks.ts';
import { assertExact, runRecord } from '#docx/editor/run-record.ts';
import { faultsOf, withOtherFields } from '#test-support/agent/other-fields.ts';
import { isDone, malformedParts, withForbiddenSigns } from '#test-support/documents/forbidden-signs.ts';
import { wordFile } from '#test-support/office-file.ts';
import { followParagraph } from './changed-paragraphs.ts';
import { body, type Case, editCases, type Op } from './edit-cases.ts';
import { type WordEditRecord, wordEditKinds } from './edit-kinds.ts';
import { placeChecks } from './record-place.ts';

/**
 * Runs the edits of `editCases` and checks them from several sides: the saved file, undo,
 * forbidden signs, malformed fields and tracked changes. Other tests look at single behaviours
 * with small documents of their own. The path is much the same throughout: `wordFile` wraps body
 * XML, `parseDocx` reads it, a session opens on the result and `runRecord` applies records to it.
 * The tests over the table open a new session for each case and run its `after` records first,
 * because the edit may build on them.
 */
const textOf = ({ blocks }: WordDocumentModel) =>
  blocks.map(block => (block.kind === 'paragraph' ? block.runs.map(run => run.text).join('') : block.kind));

test('every kind of edit is in the saved file, and one step takes it back', () => {
  for (const [op, given] of Object.entries(editCases)) {
    // An entry is one case or a list of them; wrapping and flattening makes a list of either.
    for (const { after = [], edit, gives, tracked } of [given].flat() as readonly Case<Op>[]) {
      const opened = parseDocx(wordFile(body));
      const session = new WordEditorSession(opened);
      // The stamp goes to the preparing records only. The edit under test runs without one, even
      // in a `tracked` case.
      const step = tracked ? { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } } : {};
      for (const each of after) runRecord(session, each, step);
      const before = session.document;
      const record = { op, ...edit } as WordEditRecord;
      assertExact(record);
      assert.ok(runRecord(session, record, { isUnattended: true }), op);
      const { model } = session.document;
      const saved = packageForSave(model.package, model.part, opened.package).toBytesView();
      assert.deepEqual(malformedParts(saved), [], op);
      const again = parseDocx(saved);
      // All parts are decoded and joined, so `gives` may match in whichever part the edit writes
      // to, not only in the main one.
      const written = again.package
        .partNames()
        .map(name => new TextDecoder().decode(again.package.bytes(name)))
        .join('\n');
      assert.match(written, gives, op);
      // Sets the text read from the saved bytes against the model in memory. Blocks other than
      // paragraphs count by their kind alone, so this says nothing about the content of a table.
      assert.deepEqual(textOf(again), textOf(model), op);
      // Nobody gets around a protection by taking its end back, or goes on unrecorded by taking back too much.
      if (/protect$|^track_/.test(op)) continue;
      session.undo();
      // This compares the object itself: undo has to bring back the very document from before, not
      // one that reads alike. As `undo` is called once, an edit that took two steps would fail
      // here.
      assert.equal(session.document, before, op);
    }
  }
});

test('texts with signs that XML has no place for leave every part readable', () => {
  for (const [op, given] of Object.entries(editCases))
    for (const { after = [], edit } of [given].flat() as readonly Case<Op>[])
      for (const record of withForbiddenSigns(edit)) {
        const opened = parseDocx(wordFile(body));
        const session = new WordEditorSession(opened);
        for (const each of after) runRecord(session, each);
        // Where the edit isn't done there is nothing of it to save, so only those that went
        // through have their file looked at.
        if (!isDone(() => runRecord(session, { op, ...record } as WordEditRecord, { isUnattended: true })))
          continue;
        const { model } = session.document;
        const saved = packageForSave(model.package, model.part, opened.package).toBytesView();
        // One case gives several variants, so the message holds the whole record; `op` alone would
        // not tell which text broke a part.
        assert.deepEqual(malformedParts(saved), [], JSON.stringify({ op, ...record }));
      }
});

// The variants are made from the record and from the checks of its fields. A kind's own check
// replaces a place check of the same name, since it is spread later.
test('an edit with a field left out, null or of another kind is refused by name, or leaves a sound file', async () => {
  // Faults are gathered over all kinds and compared with an empty list at the end, so a failing
  // run shows them together and not just the first.
  const found: string[] = [];
  for (const [op, given] of Object.entries(editCases))
    for (const { after = [], edit } of [given].flat() as readonly Case<Op>[])
      for (const changed of withOtherFields(
        { op, ...edit },
        { ...placeChecks, ...wordEditKinds[op as Op].fields },
      )) {
        const opened = parseDocx(wordFile(body));
        const session = new WordEditorSession(opened);
        for (const each of after) runRecord(session, each);
        // The callback either throws or returns the saved bytes, which are the two outcomes the
        // test allows: a refusal, or a file that can be judged.
        const faults = await faultsOf(changed, record => {
          assertExact(record as WordEditRecord);
          runRecord(session, record as WordEditRecord, { isUnattended: true });
          const { model } = session.document;
          return packageForSave(model.package, model.part, opened.package).toBytesView();
        });
        found.push(...faults);
      }
  assert.deepEqual(found, []);
});

test('who names paragraphs by their index can follow a step', () => {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const change = runRecord(session, { op: 'insert_markdown', after: 0, markdown: 'a\nb' })!;
  // Two paragraphs, a and b, come in behind paragraph 0. So 0 keeps its index, while 1 and 2 move
  // on by two, to 3 and 4.
  assert.deepEqual(
    [0, 1, 2].map(paragraph => followParagraph(change, paragraph)),
    [0, 3, 4],
  );
  // Formatting counts as one paragraph taken out and one put in at the same index. The difference
  // is 0, so no later paragraph moves.
  assert.deepEqual(runRecord(session, { op: 'format_text', paragraph: 3, bold: true }), {
    from: 3,
    removed: 1,
    added: 1,
  });
  // A record that finds nothing to do gives `undefined` in place of a change, so callers have to
  // allow for both.
  assert.equal(runRecord(session, { op: 'remove_link', paragraph: 3 }), undefined);
});

test('a piece of text is found by its typed signs, too', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>Don’t – “go”</w:t></w:r></w:p>')));
  // The document has an en dash and curly quotes where `within` has a hyphen and straight quotes.
  // What is found is `t – “go”`, and putting `t` for it leaves `Don’t` with its own apostrophe.
  runRecord(session, { op: 'set_text', paragraph: 0, within: 't - "go"', text: 't' });
  assert.equal(session.document.paragraphs[0]!.text, 'Don’t');
});

test('of a prompt of several paragraphs, each keeps its place until it is told', () => {
  const [first, second, after] = ['Write', 'here', 'Regards'].map(
    text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`,
  );
  // The setting in the control's properties marks its content as placeholder text. Here that
  // covers two paragraphs, `Write` and `here`, while `Regards` stands outside.
  const prompt = `<w:sdt><w:sdtPr><w:showingPlcHdr/></w:sdtPr><w:sdtContent>${first}${second}</w:sdtContent></w:sdt>`;
  const textsAfter = (record: WordEditRecord) => {
    const session = new WordEditorSession(parseDocx(wordFile(prompt + after)));
    runRecord(session, record);
    return session.document.paragraphs.map(paragraph => paragraph.text);
  };
  // Only `Write` gives way to the new text. A line break in the text makes a further paragraph, so
  // the second round ends with Dear, all, here, Regards.
  for (const text of ['Dear', 'Dear\nall'])
    assert.deepEqual(textsAfter({ op: 'set_text', paragraph: 0, text }), [
      ...text.split('\n'),
      'here',
      'Regards',
    ]);
  // With both paragraphs of the prompt gone, no empty one may stay in their place.
  assert.deepEqual(textsAfter({ op: 'delete_paragraphs', paragraph: 0, through: 1 }), ['Regards']);
});

test('entries that come into a list or go on with it are counted in it, and others begin their own', () => {
  // Each case has the paragraph to insert behind, the markdown, the texts then shown and, if it
  // isn't the plain list of three, the list to start from. Behind paragraph 1, `3. new` and `1.
  // new` both become 3 and push the old 3 to 4. At the end, `4. new` goes on with the list, but
  // `1. new` begins another. In the nested list, `2. new` becomes b between `deeper` and `more`,
  // but 2 of the outer list behind `more`.
  const cases = [
    [1, '3. new', '1.1 2.2 3.new 4.3'],
    [1, '1. new', '1.1 2.2 3.new 4.3'],
    [2, '4. new\n   1. deeper', '1.1 2.2 3.3 4.new a.deeper'],
    [2, '1. new', '1.1 2.2 3.3 1.new'],
    [1, '- new', '1.1 2.2 •\tnew 3.3'],
    [2, '2. new', '1.1 a.deeper b.more 2.new 3.2', '1. 1\n   1. deeper\n   2. more\n2. 2'],
    [1, '2. new', '1.1 a.deeper b.new c.more 2.2', '1. 1\n   1. deeper\n   2. more\n2. 2'],
  ] as const;
  for (const [after, markdown, expected, list = '1. 1\n2. 2\n3. 3'] of cases) {
    const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
    // An index of -1 inserts before the first paragraph, so the entries are counted from 0 in the
    // cases.
    runRecord(session, { op: 'insert_markdown', after: -1, markdown: list });
    runRecord(session, { op: 'insert_markdown', after, markdown });
    const shown = textOf(session.document.model).filter(text => text !== '');
    // A number is followed by a dot and a tab, which is shortened to the dot to keep the expected
    // texts readable. A bullet has no dot, so its tab stays.
    assert.equal(shown.join(' ').replaceAll('.\t', '.'), expected, markdown);
  }
});

test('notes and equations stay where a new text names them', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const markdown = 'Dry **hay**[^a] has $x$ percent[^b].\n\n[^a]: One\n[^b]: Two';
  runRecord(session, { op: 'insert_markdown', after: -1, markdown });
  const told = () => wordText(session.document)[0]!.slice(4);
  const cases = [
    ['Heu[note 1] hat [equation: x] Prozent[note 2].', undefined],
    ['Heu[note 1] hat wenig[note 2].', undefined],
    ['Heu[note 2] und[note 1].', /Name \[note 2\] and the others in the order/],
    ['Heu[note 7].', /no \[note 7\] to keep/],
    ['Trockenes Heu[note 1]!\nUnd mehr[note 2].', undefined],
  ] as const;
  // One session goes through all cases, so each text is set over what the last accepted one left.
  // The second text no longer names the equation, which drops it, while both notes stay to the
  // end.
  for (const [text, refused] of cases) {
    const edit = () => runRecord(session, { op: 'set_text', paragraph: 0, text }, { isUnattended: true });
    if (refused) assert.throws(edit, refused);
    else {
      edit();
      // The last text has a line break and becomes two paragraphs, of which `told` reads the
      // first.
      assert.equal(told(), text.split('\n')[0]);
    }
  }
  const { package: stored } = session.document;
  const xml = new TextDecoder().decode(stored.bytes('word/document.xml'));
  // The last text puts the notes into two paragraphs, and the count shows that splitting neither
  // lost a reference nor doubled one.
  assert.equal(xml.match(/<w:footnoteReference /g)?.length, 2);
});

test('references and links stay where a new text has their words once', () => {
  // Some runs begin or end with a space, as in `Clause `, which could be dropped on reading if it
  // weren't marked to be preserved.
  const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
  const reference = (name: string, shown: string) =>
    `<w:fldSimple w:instr=" REF ${name} ">${run(shown)}</w:fldSimple>`;
  const line = [run('Clause '), reference('a', '6'), run(' holds, see '), reference('b', '3'), run('.')].join(
    '',
  );
  // A field stays if the words it shows are in the new text exactly once. In the second text 6
  // comes twice, so it isn't clear which is meant and `a` goes. In the third, 6 is only a part of
  // 16 and doesn't count, while 3 still stands alone and keeps `b`.
  const cases = [
    ['Klausel 6 gilt, siehe 3.', ['a', 'b']],
    ['Klausel 6 gilt 6 Jahre, siehe 3.', ['b']],
    ['Siehe Klausel 16 und 3', ['b']],
  ] as const;
  for (const [text, kept] of cases) {
    const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${line}</w:p>`)));
    runRecord(session, { op: 'set_text', paragraph: 0, text });
    assert.equal(session.document.paragraphs[0]!.text, text);
    const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
    assert.deepEqual(
      [...xml.matchAll(/ REF (\w) /g)].map(([, name]) => name),
      kept,
      text,
    );
  }
});

test('paragraphs between and in content controls go without leaving a line', () => {
  const paragraph = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const control = (text: string) => `<w:sdt><w:sdtContent>${paragraph(text)}</w:sdtContent></w:sdt>`;
  const field = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const marks = `<w:bookmarkStart w:id="1" w:name="b"/><w:bookmarkEnd w:id="1"/>${field('begin')}${field('end')}`;
  // `paragraph` puts its argument in as it stands, so the title can close its run, take in an
  // empty bookmark and an empty field, and open a new run. That paragraph therefore holds more
  // than text when it is deleted.
  const letter =
    control('Name') + paragraph(`Title</w:t></w:r>${marks}<w:r><w:t>`) + control('Firm') + control('Town');
  // First and last paragraph to delete, both included, then the texts that remain. The paragraphs
  // are Name 0, Title 1, Firm 2 and Town 3, and only Title is outside a control.
  const cases = [
    [1, 1, 'Name Firm Town'],
    [0, 0, 'Title Firm Town'],
    [3, 3, 'Name Title Firm'],
    [0, 1, 'Firm Town'],
    [1, 3, 'Name'],
    [0, 3, ''],
  ] as const;
  for (const [first, through, left] of cases) {
    const session = new WordEditorSession(parseDocx(wordFile(letter)));
    runRecord(session, { op: 'delete_paragraphs', paragraph: first, through });
    // An empty paragraph left behind would add a space to the joined text, and the comparison
    // would fail.
    const texts = session.document.paragraphs.map(({ text }) => text).join(' ');
    // A document without text may have a line or two.
    assert.equal(left === '' ? texts.trim() : texts, left, `${first} to ${through}`);
  }
});

test('a record that isn’t sound changes nothing, and says why', () => {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const { document } = session;
  // The patterns ask for the field, limit or words at fault, not just for some error. The second
  // record breaks two rules at once, and its pattern wants both in one message, on separate lines.
  const refused: readonly (readonly [object, RegExp])[] = [
    [{ op: 'make_coffee' }, /no edit “make_coffee”.*insert_markdown/],
    [{ op: 'replace_text', text: 1, find: '' }, /find must be a text.*\n.*text must be a string/],
    [{ op: 'format_text', paragraph: 0, colour: '#FF0000' }, /no field “colour”, only .*color/],
    [{ op: 'set_text', text: '' }, /Name the paragraph/],
    [{ op: 'set_up_pages', paragraph: 0, margins: { left: -7 } }, /margins.left must be/],
    [{ op: 'set_text', paragraph: 3, text: '' }, /Paragraph 3 does not exist/],
    [{ op: 'insert_markdown', after: 3, markdown: 'a' }, /Paragraph 3 does not exist/],
    [{ op: 'format_text', paragraph: 1, within: 'e', bold: true }, /more than once/],
    [{ op: 'replace_text', find: 'five', text: '' }, /“five” isn’t there/],
    [{ op: 'insert_table', after: 0, cells: [Array(64).fill('a')] }, /at most 63 columns/],
    [{ op: 'format_text', paragraph: 0, size: 5000 }, /from 1 to 1638/],
    [{ op: 'set_up_pages', paragraph: 0, margins: { left: 300, right: 300 } }, /no room for the text/],
  ];
  for (const [record, message] of refused)
    assert.throws(() => runRecord(session, record as WordEditRecord, { isUnattended: true }), { message });
  // All the records ran on this one session, and its document must still be the same object, so
  // not even an equal copy may take its place.
  assert.equal(session.document, document);
});

test('rejecting all changes takes every tracked edit back, and accepting them leaves what the edit does untracked', () => {
  const stamp = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  const unmarked: string[] = [];
  for (const [op, given] of Object.entries(editCases)) {
    // The pattern is anchored at both ends, so it passes over just five names, `protect` and
    // `unprotect` among them, and not others that merely contain one.
    if (/^(?:resolve_changes|(?:un)?protect|track_changes|update_fields)$/.test(op)) continue;
    for (const { after = [], edit } of [given].flat() as readonly Case<Op>[]) {
      // Both sessions get the same preparation, untracked. `plain` then does the edit without a
      // stamp and is the measure of what accepting the changes must give.
      const [session, plain] = [0, 1].map(() => new WordEditorSession(parseDocx(wordFile(body)))) as [
        WordEditorSession,
        WordEditorSession,
      ];
      for (const each of after) for (const one of [session, plain]) runRecord(one, each);
      const before = session.document;
      const record = { op, ...edit } as WordEditRecord;
      runRecord(plain, record, { isUnattended: true });
      try {
        runRecord(session, record, { isUnattended: true, track: stamp });
      } catch (error) {
        assert.ok(error instanceof UnmarkedEditError, op);
        // Each case that can't be tracked adds its kind, in the order of `editCases`. The list is
        // compared exactly at the end, so a kind that starts or stops throwing this error fails
        // the test.
        unmarked.push(op);
        continue;
      }
      const tracked = session.document;
      // Reads the tracked document as if its changes were rejected, and next as if they were
      // accepted. Reading alike is all that can be asked, since the tracked document still holds
      // its marks.
      assert.ok(readsAlike(before, tracked, 'rejected'), op);
      assert.ok(readsAlike(plain.document, tracked, 'accepted'), op);
    }
  }
  // What came or went around text that stays has no record.
  assert.deepEqual(unmarked, ['insert_control', 'remove_control']);
});
