/*
 * Runs the edits of fields, links, bookmarks, captions and notes on small documents written as
 * WordprocessingML, and compares the text, the found objects or the stored XML afterwards. The
 * helpers at the top build runs, fields and paragraphs as strings; `open` turns them into a
 * session and `texts` joins its paragraphs with "|". A test usually sets a selection and then runs
 * a command on it, so offsets have to count the text as it stands at that moment, including what
 * earlier commands added. Field results depend on `values`, which fixes the time, the file name
 * and the page numbers so that the expected texts stay the same on each run.
 */
import assert from 'node:assert/strict';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { textContent, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { italic } from '#docx/edit/format/run-changes.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { setBookmark } from './bookmark-ranges.ts';
import { insertReference, referenceTargets } from './captions/cross-reference.ts';
import { type CaptionOptions, countCaptions, insertCaption } from './captions/insert-caption.ts';
import { formatDateTime } from './fields/date-picture.ts';
import { fieldCodeAt, lockFields, setFieldCode, unlinkFields } from './fields/field-commands.ts';
import { adjacentField, fieldBetween, fieldRanges } from './fields/field-ranges.ts';
import { insertField } from './fields/insert-field.ts';
import { referencesBeside } from './fields/references-beside.ts';
import { scanFields, spanInstruction } from './fields/scan-fields.ts';
import { updateFields } from './fields/update-fields.ts';
import { linkAt, removeLink, setLink } from './links/hyperlinks.ts';
import type { FieldValues } from './results/field-results.ts';

const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
const code = (text: string) => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
/**
 * Each result becomes a run of its own, so `field('NUMPAGES', '1', '2')` shows "12" out of two
 * runs. With no result the separating mark is still there.
 */
const field = (instruction: string, ...result: string[]) =>
  [mark('begin'), code(instruction), mark('separate'), ...result.map(t), mark('end')].join('');
const p = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;

/**
 * Gives the language to each run, those of the marks and the code included. It matches the bare
 * tag only, so runs that already have properties are left alone.
 */
const inLanguage = (tag: string, runs: string) =>
  runs.replaceAll('<w:r>', `<w:r><w:rPr><w:lang w:val="${tag}"/></w:rPr>`);

const open = (body: string) => new WordEditorSession(parseDocx(wordFile(body)));
const texts = ({ document }: WordEditorSession) => document.paragraphs.map(({ text }) => text).join('|');
/**
 * A selection within one paragraph; equal offsets make it a caret.
 */
const over = (paragraph: number, from: number, to: number): WordSelection => ({
  anchor: { paragraph, offset: from },
  focus: { paragraph, offset: to },
});

/**
 * Bodies with the number of fields that must be found. Only outermost ones count: the A inside IF
 * and the PAGEREF inside TOC add nothing, so "nested" has 2 and "over paragraphs" 1. A field
 * without an end counts 0, a stray end is passed over, and one in a text box doesn't belong to the
 * paragraph that holds the box.
 */
const odd: Readonly<Record<string, readonly [string, number]>> = {
  nested: [
    p(mark('begin'), code('IF '), field('A', 'x'), mark('separate'), t('y'), mark('end'), field('B', 'z')),
    2,
  ],
  'over paragraphs': [
    p(mark('begin'), code('TOC'), mark('separate'), t('a')) + p(field('PAGEREF x', '1')) + p(mark('end')),
    1,
  ],
  'in one run': [
    p(
      '<w:r><w:fldChar w:fldCharType="begin"/><w:instrText>PAGE</w:instrText><w:fldChar w:fldCharType="separate"/><w:t>1</w:t><w:fldChar w:fldCharType="end"/></w:r>',
      field('B', '2'),
    ),
    2,
  ],
  'no end': [p(mark('begin'), code('A')) + p(t('x')), 0],
  'end before begin': [p(mark('end'), t('x'), field('A', '1')), 1],
  'beside a text box': [
    p(
      `<w:r><w:pict><v:textbox><w:txbxContent>${p(field('A', '1'))}</w:txbxContent></v:textbox></w:pict></w:r>`,
      field('B', '2'),
    ),
    1,
  ],
  simple: [p('<w:fldSimple w:instr="PAGE"><w:r><w:t>1</w:t></w:r></w:fldSimple>', t('x')), 1],
};

// `scanFields` walks the whole body and `fieldRanges` goes through the paragraphs. They are two
// ways to the same list, and where they differed, the caret would land on another field than the
// one that is edited.
test('the caret and the list of fields find the same fields in the same order', () => {
  for (const [name, [body, count]] of Object.entries(odd)) {
    const { document } = open(body);
    assert.equal(scanFields([document.body]).spans.length, count, name);
    assert.equal(fieldRanges(document.paragraphs.map(({ node }) => node)).length, count, name);
  }
});

/**
 * Names a folder with a `docx` folder inside. Where it isn't set or has no such folder, the next
 * test is skipped and doesn't fail.
 */
const samples = process.env.KESTRO_SAMPLES;
test('so they do in real documents', { skip: !samples || !existsSync(join(samples, 'docx')) }, () => {
  const different: string[] = [];
  for (const name of readdirSync(join(samples!, 'docx'))) {
    let session: WordEditorSession;
    try {
      session = new WordEditorSession(parseDocx(readFileSync(join(samples!, 'docx', name))));
    } catch {
      continue; // Damaged and encrypted ones are opened by others.
    }
    const { document } = session;
    const { spans } = scanFields([document.body]);
    const ranges = fieldRanges(document.paragraphs.map(({ node }) => node));
    // Collected and not asserted at once, so that one run names each file that differs with both
    // counts.
    if (ranges.length !== spans.length) different.push(`${name}: ${ranges.length} of ${spans.length}`);
  }
  assert.deepEqual(different, []);
});

// The editor's text and the reader's runs must have the same letters, or offsets taken from one
// would point elsewhere in the other. Both `eq` fields give one U+FFFC each, and the XE between
// them and "b" gives nothing.
test('characters drawn over one another are one letter of the text', () => {
  // Has no separating mark and so no stored result: what is seen comes from the code alone.
  const drawn = (instruction: string) => mark('begin') + code(instruction) + mark('end');
  const session = open(
    p(
      t('a'),
      drawn('eq \\o\\ac(○,1)'),
      drawn(' eq \\o(\\s\\up 5(ab),\\s\\do 2(cd)) '),
      drawn(' XE "a" '),
      t('b'),
    ),
  );
  const [block] = session.document.model.blocks;
  const read = block?.kind === 'paragraph' ? block.runs.map(run => run.text).join('') : '';
  assert.deepEqual([texts(session), read], ['a\uFFFC\uFFFCb', 'a\uFFFC\uFFFCb']);
  // Offsets 1 to 2 enclose just the first drawn letter. It has to behave like a letter, so it
  // isn't offered as a field.
  const { anchor: from } = caretAt(0, 1);
  assert.equal(fieldBetween(session.document, from, caretAt(0, 2).anchor), undefined);
});

test('keys go from field to field', () => {
  const { document } = open(p(t('a'), field('A', 'x'), t('b')) + p(field('B', 'yz')));
  // A covers offsets 1 to 2 of paragraph 0, and B covers 0 to 2 of paragraph 1.
  const ranges = fieldRanges(document.paragraphs.map(({ node }) => node));
  assert.deepEqual(adjacentField(ranges, caretAt(0, 0), 1)?.start, { paragraph: 0, offset: 1 });
  // With A itself selected, the next one is B: a field that is already selected isn't found again.
  assert.deepEqual(adjacentField(ranges, over(0, 1, 2), 1)?.end, { paragraph: 1, offset: 2 });
  assert.deepEqual(adjacentField(ranges, caretAt(1, 0), -1)?.start, { paragraph: 0, offset: 1 });
  // Behind the last field there is none, and the search doesn't begin again at the top.
  assert.equal(adjacentField(ranges, over(1, 0, 2), 1), undefined);
});

/**
 * Months count from 0, so this is 5 March 2026, 14:07. Day and month differ, which shows whether a
 * language puts them in the right order.
 */
const values: FieldValues = {
  now: new Date(2026, 2, 5, 14, 7),
  fileName: 'Letter.docx',
  filePath: '/docs/a.docx',
  pages: 12,
  // Paragraph 0 is on page 3 and paragraph 1 on page 4, hence "III" for PAGE in the first
  // paragraph and "4" for a PAGEREF to a bookmark in the second.
  pageOf: paragraph => String(paragraph + 3),
};

test('fields are updated in the look of their old result', () => {
  // The cases ask for "here" and name the bookmark "Here", since names are matched whatever their
  // capitals.
  const bookmark = (name: string, text: string) =>
    `<w:bookmarkStart w:id="1" w:name="${name}"/>${t(text)}<w:bookmarkEnd w:id="1"/>`;
  // Pairs of a body and its text afterwards. Some results have a trap: `10 < 9` is false as
  // numbers but true as text, and 4 May 1980 is before 1 January 1985 though "4" sorts behind "1".
  // `?` stands for any one letter, so "Ann" matches "a?n". "EUR 7.50" counts as 7.5, doubled 15.
  // `ROUND(2/3, 2)` is 0.67, times 1000 gives "670.0". A code that can't be read, such as `=1+` or
  // UNKNOWN, keeps its old result, while a missing bookmark gives an error text.
  const cases: [string, string][] = [
    [p(field('NUMPAGES', '1', '2')), '12'],
    [p(field('NUMPAGES \\# "000"', 'x')), '012'],
    [p('<w:fldSimple w:instr=" PAGE \\* ROMAN "><w:r><w:t>1</w:t></w:r></w:fldSimple>'), 'III'],
    [p(field('DATE \\@ "dddd, d MMMM yyyy"', 'x')), 'Thursday, 5 March 2026'],
    [p(inLanguage('en-US', field('DATE', 'x'))), '3/5/2026'],
    [p(inLanguage('de-AT', field('DATE', 'x')), inLanguage('de-DE', field('TIME', 'y'))), '05.03.202614:07'],
    [p(inLanguage('en-DE', field('DATE', 'x'))), '05/03/2026'],
    [p(inLanguage('x-none', field('DATE', 'x'))), '05/03/2026'],
    [p(field('FILENAME \\* Upper', 'x')), 'LETTER.DOCX'],
    [p(field('SEQ Figure', '7'), t(' '), field('SEQ Figure', '7'), t(' '), field('SEQ Table', '7')), '1 2 1'],
    [p(field('SEQ Figure \\r 28 \\* ALPHABETIC', 'x')), 'AB'],
    [
      p(field('REF here', 'x'), t(' on '), field('PAGEREF here \\h', 'y')) + p(bookmark('Here', 'Text')),
      'Text on 4|Text',
    ],
    [p(field('REF _Ref1', 'x')) + p(bookmark('_Ref1', 'hidden')), 'hidden|hidden'],
    [
      p(field('REF now', 'x')) +
        p(
          bookmark('now', 'old').replace(
            /(<w:r>.*<\/w:r>)/,
            `<w:del w:id="8" w:author="A">$1</w:del>${t('new')}`,
          ),
        ),
      'new|oldnew',
    ],
    [p(field('REF gone \\r', 'x')), 'Error! Reference source not found.'],
    [p(field('ASK room "Which?" \\d "Hall"'), field('REF room', 'x')), 'Hall'],
    [p(field('PAGEREF gone', 'x')), 'Error! Bookmark not defined.'],
    [p(field('UNKNOWN x', 'kept'), field('FILENAME \\p', 'x')), 'kept/docs/a.docx'],
    [
      p(field('NUMPAGES \\* Ordinal', 'x'), t(' '), field('=3*4 \\* CardText \\* FirstCap', 'y')),
      '12th Twelve',
    ],
    [p(field('=ROUND(2/3, 2)*1000 \\# "#,##0.0"', 'x')), '670.0'],
    [
      p(field('=Price*2', 'x'), field('=Gone', 'x')) + p(bookmark('price', 'EUR 7.50')),
      '15!Undefined Bookmark, GONE|EUR 7.50',
    ],
    [p(field('=1/0', 'x'), field('=1+', 'kept')), '!Zero Dividekept'],
    [p(field('IF "Ann" = "a?n" "yes" "no"', 'x'), field('IF 10 &lt; 9 yes no', 'x')), 'yesno'],
    [
      p(
        field('IF "4 May 1980" &gt; "1 Jan 1985" later earlier', 'x'),
        field('IF 31.01.2026 &lt; 01.02.2026 " earlier" " later"', 'x'),
      ),
      'earlier earlier',
    ],
    [
      p(
        mark('begin'),
        code(' IF '),
        field('REF here', 'old'),
        code(' = "a \\"b\\"" "yes" "no" '),
        mark('separate'),
        t('x'),
        mark('end'),
      ) + p(bookmark('Here', 'a "b"')),
      'yes|a "b"',
    ],
    [p(field('here \\p', 'x'), field('SECTION', 'x')) + p(bookmark('Here', 'b')), 'below1|b'],
  ];
  for (const [body, wanted] of cases) {
    const session = open(body);
    // Only the first paragraph is selected; what follows it holds the bookmarks that its fields
    // look for.
    session.select({ ...over(0, 0, session.document.paragraphs[0]!.text.length) });
    session.run('Update', updateFields(values));
    assert.equal(texts(session), wanted);
  }
});

test('notes refer to the text', () => {
  // The note shows "x y z" before the update, five letters, which is why 0 to 5 selects it whole.
  const notes = `<w:footnote w:id="2">${p(field('REF here \\h', 'x'), t(' '), field('REF here \\p', 'y'), t(' '), field('PAGEREF here', 'z'))}</w:footnote>`;
  const body =
    p('<w:bookmarkStart w:id="1" w:name="here"/>', t('Oaks'), '<w:bookmarkEnd w:id="1"/>') +
    p('<w:r><w:footnoteReference w:id="2"/></w:r>');
  const session = new WordEditorSession(
    parseDocx(
      wordFile(body, {
        'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
        'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${notes}</w:footnotes>`,
      }),
    ),
  );
  // From here on paragraphs and offsets count within the note and not in the body, while the
  // bookmark "here" stays in the body. A search in the open story alone would miss it.
  session.openStory({ part: 'word/footnotes.xml', address: 'footnote/2' });
  session.select(over(0, 0, 5));
  // Answers differently with and without a story, so the "4" at the end shows that one was passed
  // on. The "above" comes from the bookmark standing in front of the note's mark.
  const pageOf: FieldValues['pageOf'] = (_paragraph, _offset, story) => (story ? '4' : '5');
  session.run('Update', updateFields({ ...values, pageOf }));
  assert.equal(texts(session), 'Oaks above 4');
});

test('formulas add up the cells around them', () => {
  const row = (...cells: string[]) => `<w:tr>${cells.map(cell => `<w:tc>${p(cell)}</w:tc>`).join('')}</w:tr>`;
  // Above the first total stand "Sum", "1,000" and "(1)": a word adds nothing and brackets mean a
  // negative number, so 1000 − 1 = 999. The second is 1000 × 2 = 2000 with nothing from the left,
  // because that cell still held "x" when the update began.
  const total = row(field('=SUM(ABOVE)', 'x'), field('=SUM(LEFT)+MAX(A2:A3)*B1', 'x'));
  const session = open(
    `<w:tbl>${row(t('Sum'), t('2'))}${row(t('1,000'), '')}${row(t('(1)'), '')}${total}</w:tbl>${p()}`,
  );
  session.select(over(0, 0, 0));
  const last = session.document.paragraphs.length - 1;
  // `on` gives the range for this one command, so the caret set before doesn't limit it to the
  // first cell.
  session.run('Update', updateFields(values), {
    on: { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: last, offset: 0 } },
  });
  assert.equal(texts(session), 'Sum|2|1,000||(1)||999|2000|');
});

test('fields are locked, written anew, and become text', () => {
  // The field A stands within the code of IF, between two pieces of instruction, and is shown as
  // `{ A }` when the code is read.
  const nested = p(
    mark('begin'),
    code(' IF '),
    field('A', 'x'),
    code(' = 1 '),
    mark('separate'),
    t('y'),
    mark('end'),
  );
  // Taking the end mark out of the second paragraph and setting one into the third makes a TOC
  // that runs over both.
  const session = open(
    nested + p(field('TOC', 'a')).replace(mark('end'), '') + p(t('b'), mark('end'), t('c')),
  );
  // No selection was made, so this and the commands after it work where the session starts, at the
  // field of the first paragraph.
  session.run('', lockFields(true));
  session.run('', updateFields(values));
  assert.equal(fieldCodeAt(session, session.selection)?.code, 'IF { A } = 1');
  // The inner braces become a real field. The new code keeps the lock of the old one, so the next
  // update still leaves "y".
  session.run('', setFieldCode('QUOTE { =1+1 }'));
  session.run('', updateFields(values));
  assert.equal(texts(session), 'y|a|bc');
  session.run('', lockFields(false));
  // Once unlocked, the inner `=1+1` gives 2 and QUOTE shows it. The TOC isn't in the selection and
  // keeps its "a" and "b".
  session.run('', updateFields(values));
  assert.equal(texts(session), '2|a|bc');
  // A brace that isn't closed is refused before anything is written.
  assert.throws(() => session.run('', setFieldCode('{ A')), /brace/);
  session.run('', unlinkFields, {
    on: { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 2, offset: 2 } },
  });
  // The text is the same as before, and the check of the XML shows that no field is left, not even
  // the one that ran over two paragraphs.
  assert.equal(texts(session), '2|a|bc');
  assert.doesNotMatch(
    new TextDecoder().decode(session.document.package.bytes('word/document.xml')),
    /fldChar|instrText/,
  );
});

test('fields that show no text stay when others become theirs', () => {
  // The data of a form field sits inside its begin mark, so the plain mark is opened up below to
  // hold it.
  const box = '<w:ffData><w:checkBox><w:sizeAuto/></w:checkBox></w:ffData>';
  const session = open(
    p(
      field('DATE', '2026'),
      mark('begin') + code('XE "Oak"') + mark('end'),
      mark('begin').replace('/></w:r>', `>${box}</w:fldChar></w:r>`) + code('FORMCHECKBOX') + mark('end'),
    ),
  );
  session.run('', unlinkFields, { on: over(0, 0, 5) });
  // The date is now plain text. The check box counts as one letter, U+FFFC, and the index entry as
  // none.
  assert.equal(texts(session), '2026\uFFFC');
  assert.match(serialize(session.document.body), /XE "Oak".*FORMCHECKBOX/);
  // Offsets 4 to 5 hold only the check box. With no field to turn into text the command throws and
  // doesn't pass in silence.
  assert.throws(() => session.run('', unlinkFields, { on: over(0, 4, 5) }), /no field to unlink/);
});

test('a new field looks like the text before it', () => {
  const session = open(p('<w:r><w:rPr><w:b/></w:rPr><w:t>ab</w:t></w:r>'));
  session.select(caretAt(0, 2));
  session.run('Insert', insertField('PAGE', '1'));
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  // Six bold runs: the old "ab", then begin, code, separator, result and end of the field. A part
  // without the look would change how the field is shown after later updates.
  assert.equal(xml.match(/<w:r><w:rPr><w:b\/>/g)?.length, 6);
});

test('a new field has the look that was chosen for what comes next', () => {
  const session = open(p(t('ab')));
  session.select(caretAt(0, 2));
  // The third argument is a list of changes laid over the look of the text before, here italics on
  // plain text.
  session.run('Insert', insertField('PAGE', '1', [italic(true)]));
  const xml = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  // "ab" must have no properties, or the chosen look would have spread to the text in front.
  assert.match(xml, /<w:t>ab<\/w:t>.*<w:rPr><w:i\/><w:iCs\/><\/w:rPr><w:t>1<\/w:t>/);
});

test('a new field is one object with its instruction', () => {
  const session = open(p(t('ab')));
  session.select(caretAt(0, 1));
  session.run('Insert', insertField('DATE \\@ "yyyy"', '2026'));
  assert.equal(texts(session), 'a2026b');
  const scan = scanFields([session.document.body]);
  // The instruction is kept with a blank on either side, and comes back so when it is read by its
  // span.
  assert.equal(spanInstruction(scan, scan.spans[0]!), ' DATE \\@ "yyyy" ');
});

test('dates are written by picture and language', () => {
  const date = new Date(2026, 2, 5, 14, 7, 9);
  // Quoted parts are taken as they are, so the "h" in the last quotes isn't an hour; `h` gives 2
  // and `HH` gives 14 for the same time.
  assert.equal(formatDateTime(date, "d.M.yy h:mm am/pm 'at' HH'h'", 'en-US'), '5.3.26 2:07 PM at 14h');
  assert.equal(formatDateTime(date, 'dddd, d. MMMM yyyy', 'de-DE'), 'Donnerstag, 5. März 2026');
  // Polish needs the form of the month that goes with a day, "marca" and not "marzec".
  assert.equal(formatDateTime(date, 'd MMMM yyyy', 'pl'), '5 marca 2026');
  assert.equal(formatDateTime(date, "yyyy'年'MMMMd'日'", 'ja-JP'), '2026年3月5日');
  // A tag that names no usable language, such as `de_DE` with its underscore, falls back to
  // English and must not throw, because documents may hold any text there.
  for (const unknown of ['x-none', 'de_DE', ''])
    assert.equal(formatDateTime(date, 'MMM h AM/PM', unknown), 'Mar 2 PM', unknown);
  assert.equal(formatDateTime(date, 'h AM/PM', 'ko-KR'), '2 오후');
});

test('links are made of text, changed and taken away', () => {
  const session = open(p(t('see here now')));
  const run = (command: WordCommand) => session.run('Link', command);
  session.select(over(0, 4, 8));
  // The "&" has to survive being written into XML and read back, so the address is compared whole.
  run(setLink('https://example.org/a?b=1&c=2'));
  const link = () => linkAt(session.document, caretAt(0, 5));
  assert.deepEqual([link()?.address, link()?.text], ['https://example.org/a?b=1&c=2', 'here']);
  // A caret inside a link is enough: the whole link gets the address and its words stay.
  session.select(caretAt(0, 6));
  run(setLink('#Chapter'));
  assert.deepEqual([link()?.address, link()?.text], ['#Chapter', 'here']);
  run(removeLink);
  assert.equal(link(), undefined);
  assert.equal(texts(session), 'see here now');
  // Outside a link and with nothing selected there are no words to link, so the given text is put
  // in at the caret.
  session.select(caretAt(0, 0));
  run(setLink('mailto:a@b.c', 'Mail'));
  assert.equal(texts(session), 'Mailsee here now');
});

test('a link over several paragraphs is found in each, leads elsewhere as a whole, and is taken away', () => {
  // The character style for links is set on the middle paragraph, so that taking the link away can
  // be seen to take its look away as well.
  const styled = '<w:r><w:rPr><w:rStyle w:val="Hyperlink"/></w:rPr><w:t>';
  const session = open(
    p(
      t('see '),
      mark('begin'),
      code('HYPERLINK "https://example.org/" \\t "_new"'),
      mark('separate'),
      t('one'),
    ) +
      p(`${styled}two</w:t></w:r>`) +
      p(t('three'), mark('end'), t(' end')),
  );
  const found = (paragraph: number, offset = 2) => linkAt(session.document, caretAt(paragraph, offset));
  // From whichever paragraph it is asked, the link is found whole, its paragraphs joined by line
  // breaks.
  for (const place of [found(0, 5), found(1), found(2)])
    assert.deepEqual([place?.address, place?.text], ['https://example.org/', 'one\ntwo\nthree']);
  // Offset 2 of the first paragraph is still in "see ", and offset 7 of the last is behind
  // "three", which ends at 5.
  assert.deepEqual([found(0), found(2, 7)], [undefined, undefined]);
  session.select(caretAt(1, 1));
  // The words "unused" don't replace those of the link. The quotes of the tip have to be escaped
  // in the field's code and come back unchanged.
  session.run('Link', setLink('#Place', 'unused', 'A "tip"'));
  assert.deepEqual([found(2)?.address, found(2)?.tip], ['#Place', 'A "tip"']);
  // The switch for the target frame isn't part of the new link's values and must be kept.
  assert.match(serialize(session.document.body), /\\t "_new"/);
  session.run('Link', removeLink);
  assert.equal(found(1), undefined);
  assert.equal(texts(session), 'see one|two|three end');
  assert.doesNotMatch(serialize(session.document.body), /HYPERLINK|Hyperlink|fldChar/);
});

test('links that are fields are changed and taken away like others', () => {
  // These three hide the helpers of the same names above, as the code is needed bare for both
  // forms of the field.
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = 'HYPERLINK "https://example.org/" \\l "part" \\t "_new" \\o "Tip"';
  const field = `${mark('begin')}<w:r><w:instrText> ${code} </w:instrText></w:r>${mark('separate')}${t('here')}${mark('end')}`;
  // The code stands in an attribute here, so its quotes must be written as entities or they would
  // end it.
  const simple = `<w:fldSimple w:instr="${code.replaceAll('"', '&quot;')}">${t('here')}</w:fldSimple>`;
  for (const link of [field, simple]) {
    const session = open(p(t('see '), link, t(' now')));
    const found = () => linkAt(session.document, caretAt(0, 5));
    // The address is made of the code's first argument and the place after `\l`, joined by "#".
    assert.deepEqual(
      [found()?.address, found()?.text, found()?.tip],
      ['https://example.org/#part', 'here', 'Tip'],
    );
    session.select(caretAt(0, 4));
    session.run('Link', setLink('https://example.com/'));
    // The new address has no place, so the old `#part` is gone with it, while the frame `_new`
    // stays.
    const changed = [found()?.address, found()?.text, found()?.frame];
    assert.deepEqual(changed, ['https://example.com/', 'here', '_new']);
    assert.doesNotMatch(serialize(session.document.body), /example\.org/);
    // Each undo goes back to the link as it was opened, so that the next command starts from the
    // field and not from the result of the last one.
    session.undo();
    session.run('Link', removeLink);
    assert.equal(found(), undefined);
    assert.equal(texts(session), 'see here now');
    assert.doesNotMatch(serialize(session.document.body), /HYPERLINK|hyperlink/);
    session.undo();
    session.select(over(0, 0, 12));
    // The selection is larger than the link. The old field has to give way, or one link would lie
    // inside another.
    session.run('Link', setLink('#Place'));
    assert.deepEqual([found()?.address, found()?.text], ['#Place', 'see here now']);
    assert.doesNotMatch(serialize(session.document.body), /HYPERLINK/);
  }
});

test('the words of a link that is a field are written like other text, and the link goes with the last of them', () => {
  const look = '<w:rPr><w:rStyle w:val="Hyperlink"/></w:rPr>';
  // Only the first `<w:t>` is replaced, and that is the one of the result; the marks and the code
  // have none.
  const link = (text: string) =>
    field('HYPERLINK "https://example.org/"', text).replace('<w:t>', `${look}<w:t>`);
  const session = open(p(t('see '), link('here'), t(' and '), link('there')));
  const found = (offset: number) => linkAt(session.document, caretAt(0, offset));
  // Replaces "er" by "abc", in the middle of the link, so "here" becomes "habce".
  session.select(over(0, 5, 7));
  session.run('Type', typeText('abc'));
  assert.equal(texts(session), 'see habce and there');
  assert.equal(found(6)?.text, 'habce');
  // The two edges of the link. Typing at 4 moves the link to 5 to 10, so 10 is its end; at both
  // places the hyphen stays outside.
  for (const at of [4, 10]) {
    session.select(caretAt(0, at));
    session.run('Type', typeText('-'));
  }
  assert.deepEqual([texts(session), found(6)?.text], ['see -habce- and there', 'habce']);
  // Finds the words that have the style of links, to show that the hyphens typed at the edges
  // didn't get it.
  const dressed = () => serialize(session.document.body).match(/Hyperlink"\/><\/w:rPr><w:t[^>]*>\w*/g);
  assert.deepEqual(
    dressed()?.map(each => each.split('>').at(-1)),
    ['habce', 'there'],
  );
  // Takes the last words of the first link. An empty field would stay behind unseen, so its code
  // has to go, too, and only the second one is left.
  session.select(over(0, 5, 10));
  session.run('Delete', deleteSelection);
  assert.equal(texts(session), 'see -- and there');
  assert.equal(serialize(session.document.body).match(/HYPERLINK/g)?.length, 1);
  // Ends at 14, within "there", which begins at 11: a link that is only partly selected is taken
  // away whole.
  session.select(over(0, 0, 14));
  session.run('Link', removeLink);
  assert.doesNotMatch(serialize(session.document.body), /HYPERLINK|fldChar/);
});

test('the caption of a picture beside text counts among the others, and references give its number', () => {
  const session = open(p(t('a')) + p(t('b')));
  const figure = (text: string, box?: CaptionOptions['box']) => {
    session.run('Caption', insertCaption({ label: 'Figure', text, ...(box && { box }) }));
  };
  session.select(caretAt(0, 0));
  figure('Oak');
  // The first caption has become paragraph 1, so "b" is now paragraph 2.
  session.select(caretAt(2, 1));
  figure('Ash', { x: 0, y: 50, width: 200 });
  session.select({ anchor: caretAt(0, 0).anchor, focus: caretAt(2, 9).focus });
  // The caption in the box isn't a paragraph of the body's text, yet it has to be counted in its
  // turn, as number 2 behind "Oak".
  session.run('Count', countCaptions);
  const target = referenceTargets(session.document).find(({ box }) => box !== undefined)!;
  assert.equal(target.shown, 'Figure 2 Ash');
  session.select(caretAt(0, 1));
  // Leaves out the words of the caption: "Figure 2" and not "Figure 2 Ash".
  session.run('Refer', insertReference(target, 'labelAndNumber'));
  // "a" and the eight letters of "Figure 2" make the nine that are selected. The update must find
  // the caption in its box again.
  session.select(over(0, 0, 9));
  session.run('Update', updateFields(values));
  assert.match(texts(session), /^aFigure 2\|/);
});

test('notes are offered by what they say', () => {
  const session = open(p(t('tree')));
  // The later place comes first, so that the order in the text and the order of insertion differ.
  // The numbers have to follow the text.
  for (const [offset, text] of [
    [4, 'Oak'],
    [2, 'Ash'],
  ] as const) {
    session.select(caretAt(0, offset));
    runRecord(session, { op: 'insert_note', note: 'footnote', text });
  }
  assert.deepEqual(
    referenceTargets(session.document).map(({ shown }) => shown),
    ['1 Ash', '2 Oak'],
  );
});

test('a note that refers to another one says its new number once all fields are updated', () => {
  const refer = (id: number) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`;
  // The bookmark encloses the mark of the second note, in the body, while the field that asks for
  // it is in the third note and still says 1.
  const named = `<w:bookmarkStart w:id="0" w:name="Ash"/>${refer(2)}<w:bookmarkEnd w:id="0"/>`;
  const notes = [t('Elm'), t('Ash'), t('See ') + field('NOTEREF Ash \\h', '1')];
  const stored = notes.map((note, at) => `<w:footnote w:id="${at + 1}">${p(note)}</w:footnote>`);
  const file = wordFile(p(refer(1), named, refer(3)), {
    'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
    'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${stored.join('')}</w:footnotes>`,
  });
  const session = new WordEditorSession(parseDocx(file));
  // The body is open and the field is in a note, so the command has to run in the stories beside
  // it.
  session.runInStories('Update', referencesBeside(session.document.model, values));
  const { runs } = session.document.model.notes[2]!.paragraphs[0]!;
  assert.equal(runs.map(run => run.text).join(''), 'See 2');
});

test('captions say the number of their chapter, also below headings without one', () => {
  const heading = (text: string) => p('<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>', t(text));
  const session = open([heading('A'), p(t('a')), heading('B'), p(t('b')), p(t('c'))].join(''));
  // Each caption adds a paragraph and moves what follows: "b" goes from 3 to 4, and "c" from 4 to
  // 6 after two captions.
  for (const paragraph of [1, 4, 6])
    runRecord(session, { op: 'insert_caption', label: 'Figure', chapter: 1, paragraph });
  // The headings have no list number, so their count among headings of level 1 takes its place.
  // The figures begin at 1 again below B. The hyphen, U+2011, doesn't let a line break within the
  // number.
  assert.equal(texts(session), 'A|a|Figure 1\u20111|B|b|Figure 2\u20111|c|Figure 2\u20112');
});

test('a new caption leaves the numbers of other labels as they are, such as a quoted one', () => {
  // If each label were counted, this lone SEQ would become 1 and the quoted number would be wrong.
  const quoted = '<w:fldSimple w:instr=" SEQ Resolution \\* ARABIC "><w:r><w:t>12</w:t></w:r></w:fldSimple>';
  const session = open(p(t('See Resolution '), quoted));
  runRecord(session, { op: 'insert_caption', label: 'Figure', paragraph: 0 });
  assert.equal(texts(session), 'See Resolution 12|Figure 1');
});

test('whoever types on behind a caption with a long number does so at its end', () => {
  const session = open(p(t('a')));
  // Ten captions, because the tenth is the first with two digits: a caret placed for a number of
  // one digit would stand one letter too early.
  for (let count = 0; count < 10; count++) {
    session.select(caretAt(session.document.paragraphCount - 1, 0));
    runRecord(session, { op: 'insert_caption', label: 'Figure', text: ': Oak' });
  }
  const { paragraph, offset } = session.selection.focus;
  assert.deepEqual([paragraph, offset], [10, 'Figure 10: Oak'.length]);
});

test('a bookmark for a place between letters begins before it ends', () => {
  const session = open(p(t('abcd')));
  session.select(caretAt(0, 2));
  // Start and end fall on the same place here, so their order isn't given by offsets; an end in
  // front of its start would leave the bookmark without a range.
  session.run('Bookmark', setBookmark('Here'));
  assert.match(serialize(session.document.body), /ab<.*<w:bookmarkStart [^>]*><w:bookmarkEnd [^>]*>.*cd</);
});

test('a reference has the italics of its heading, and one look where its code says so', () => {
  const run = (text: string, look = '') =>
    `<w:r>${look && `<w:rPr>${look}</w:rPr>`}<w:t xml:space="preserve">${text}</w:t></w:r>`;
  // The bookmark holds italic words, plain words and a field with an italic result, so a reference
  // has to take over three looks and the text of the field.
  const heading = `<w:p><w:bookmarkStart w:id="1" w:name="_Ref1"/>${run('E. coli', '<w:i/>')}${run(' in water')}<w:fldSimple w:instr=" SEQ Lake ">${run('1', '<w:i/>')}</w:fldSimple><w:bookmarkEnd w:id="1"/></w:p>`;
  // The old result is italic throughout. Without a format switch it gives way to the looks of the
  // heading; with MERGEFORMAT it decides how the new one looks.
  const reference = (format: string, shown: string) =>
    `<w:p>${run('See ')}<w:fldSimple w:instr=" REF _Ref1 \\h${format} ">${run(shown, '<w:i/>')}</w:fldSimple></w:p>`;
  const session = new WordEditorSession(
    parseDocx(
      wordFile(heading + reference('', 'E. coli in water') + reference(' \\* MERGEFORMAT', 'E. coli')),
    ),
  );
  // Passes on what `session.run` returns, which tells whether the document was changed.
  const update = () => {
    const { paragraphs } = session.document;
    session.select({
      anchor: { paragraph: 0, offset: 0 },
      focus: { paragraph: 2, offset: paragraphs[2]!.text.length },
    });
    return session.run('', updateFields({ now: new Date(0), fileName: '', pages: 1, pageOf: () => '1' }));
  };
  assert.ok(update());
  // Writes each run of the two references as its text, with "/" in front where it is italic, so
  // that both the split into runs and the looks are compared.
  const looks = [1, 2].map(paragraph =>
    walk(session.document.paragraphs[paragraph]!.node, 'r').map(
      each => `${walk(each, 'i').length > 0 ? '/' : ''}${textContent(each)}`,
    ),
  );
  assert.deepEqual(looks, [
    ['See ', '/E. coli', ' in water', '/1'],
    ['See ', '/E. coli in water1'],
  ]);
  // Nothing is left to do.
  assert.equal(update(), false);
});
