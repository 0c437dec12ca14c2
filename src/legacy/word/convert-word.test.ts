/*
 * Builds old Word files in memory from paragraphs, looks and tables, converts them through
 * `convertOld`, and compares the markup in the new package. Looks are pairs of a code and its
 * operand bytes, and positions in the tables count letters from the start of a text, so a changed
 * text mostly needs changed positions too. Most tests go through `textOf` or `partsOf`, which also
 * insist that nothing was left out; those that expect a notice or a refusal call `convert`
 * themselves. The last test runs over real sample files instead.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { CompoundFile } from '#core/compound-file/read.ts';
import { writeCompoundFile } from '#core/compound-file/write.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { convertOld } from '#legacy/convert-old.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import {
  long,
  type OldParagraph,
  type OldWordFile,
  oldWordFile,
  oldWordStreams,
  plex,
  word,
} from '#test-support/documents/old-word-file.ts';
import { oldWorkbookStream, record as workbookRecord } from '#test-support/documents/old-workbook.ts';
import { sampleFiles } from '#test-support/samples.ts';

const blank = () => blankDocumentBytes('docx', { languageTag: 'en-US' });
const convert = (bytes: Uint8Array, name = 'Old.doc') => convertOld({ bytes, name, blank });

/** The new document's parts, without what every one of them declares. */
function partsOf(file: OldWordFile): Readonly<Record<string, string>> {
  // A notice fails the test here, so whatever goes through this helper must convert completely.
  const { bytes, notice } = convert(oldWordFile(file));
  assert.equal(notice, undefined);
  const parts = Object.entries(unzipSync(bytes)).map(
    ([name, data]) => [name, strFromU8(data).replace(/ xmlns:\w+="[^"]*"/g, '')] as const,
  );
  return Object.fromEntries(parts);
}

/** The blocks of the main text, without the section behind them. */
const textOf = (file: OldWordFile): string =>
  /<w:body>(.*?)<w:sectPr>/s.exec(partsOf(file)['word/document.xml']!)?.[1] ?? '';

const paragraph = (text: string, looks: OldParagraph['looks'] = []): OldParagraph => ({
  runs: [{ text }],
  looks,
});
/**
 * Says that a letter is a sign with a meaning, such as the marks of fields, notes and pictures.
 * Without it, \x13 or \x02 would be a plain letter.
 */
const special = [[0x0855, 1]] as const;

test('letters that look the same share a run, and what they state is written even when it turns something off', () => {
  const text = textOf({
    paragraphs: [
      {
        runs: [
          { text: 'Plain, ' },
          { text: 'bo', looks: [[0x0835, 1]] },
          { text: 'ld', looks: [[0x0835, 1]] },
          { text: ' & wide\r', looks: [[0x8840, 0, 0]] },
        ],
        looks: [[0x2461, 1]],
      },
    ],
  });
  // The two bold runs become one `w:r` with a `w:t` for each. The spacing of 0 is written though
  // it changes nothing by itself, and it shows in the paragraph's own `w:rPr` as well, since the
  // closing \r belongs to that run.
  assert.equal(
    text,
    [
      '<w:p><w:pPr><w:jc w:val="center"/><w:rPr><w:spacing w:val="0"/></w:rPr></w:pPr>',
      '<w:r><w:t xml:space="preserve">Plain, </w:t></w:r>',
      '<w:r><w:rPr><w:b/><w:bCs/></w:rPr><w:t xml:space="preserve">bo</w:t><w:t xml:space="preserve">ld</w:t></w:r>',
      '<w:r><w:rPr><w:spacing w:val="0"/></w:rPr><w:t xml:space="preserve"> &amp; wide</w:t></w:r></w:p>',
    ].join(''),
  );
});

/** A row's end, with the places of its cells' edges in twips. */
const row = (...edges: readonly number[]): OldParagraph => {
  // One edge more than cells. For `row(0, 1000, 3000)` the definition has 1 byte for the count, 6
  // for the edges and 20 for each of the 2 cells, 47 together; the size in front of it is one
  // more, 48.
  const cells = edges.length - 1;
  const definition = [cells, ...edges.flatMap(word), ...Array(cells * 20).fill(0)];
  const defined = [0xd608, ...word(definition.length + 1), ...definition] as const;
  return paragraph('\x07', [[0x2416, 1], [0x2417, 1], defined as [number, ...number[]]]);
};
/**
 * A cell ends with the same sign as a row. Only the second look of `row`, 0x2417, tells the two
 * apart.
 */
const cell = (text: string) => paragraph(`${text}\x07`, [[0x2416, 1]]);

test('rows whose cells end at different places share the columns of one table', () => {
  // The edges of both rows together are 0, 1000, 2000 and 3000, hence three columns of 1000. "b"
  // reaches from 1000 to 3000 and "c" from 0 to 2000, so each of them spans two.
  const text = textOf({
    paragraphs: [
      ...[cell('a'), cell('b'), row(0, 1000, 3000)],
      ...[cell('c'), cell('d'), row(0, 2000, 3000)],
      paragraph('after\r'),
    ],
  });
  assert.deepEqual(
    [...text.matchAll(/<w:gridCol w:w="(\d+)"/g)].map(found => found[1]),
    ['1000', '1000', '1000'],
  );
  assert.deepEqual(
    [...text.matchAll(/<w:tcW w:w="(\d+)"[^>]*>(?:<w:gridSpan w:val="(\d)"\/>)?/g)].map(([, w, span]) => [
      w,
      span,
    ]),
    [
      ['1000', undefined],
      ['2000', '2'],
      ['2000', '2'],
      ['1000', undefined],
    ],
  );
  // Both rows must be in one table, which ends before the text that follows.
  assert.equal(text.match(/<w:tbl>/g)?.length, 1);
  assert.match(text, /<\/w:tbl><w:p><w:r><w:t xml:space="preserve">after/);
});

test('a row with a place of its own on the page is a table of its own', () => {
  const usual = row(0, 1000);
  // -12 is no distance but a name for the foot of the page, and it must come out as `bottom`.
  const atTheFoot: OldParagraph = { ...usual, looks: [...(usual.looks ?? []), [0x940f, ...word(-12)]] };
  const text = textOf({
    paragraphs: [cell('a'), usual, cell('b'), usual, cell('foot'), atTheFoot, paragraph('after\r')],
  });
  // The first two rows stay together without a position. The second table has to follow at once,
  // with no paragraph between them.
  const [first = '', second = ''] = text.split('</w:tbl>');
  assert.match(first, />a<.*>b</);
  assert.doesNotMatch(first, /tblpPr/);
  assert.match(second, /^<w:tbl>.*<w:tblpPr [^>]*w:tblpYSpec="bottom".*>foot</);
});

test('a row without the lines of the row above it stays without them', () => {
  const plain = row(0, 1000);
  // 24 bytes follow: six lines, for the four sides and the two directions inside, of 4 bytes each.
  // The 1 in each is its kind, a single line.
  const lines = [0xd605, 24, ...Array.from({ length: 6 }, () => [4, 1, 0, 0]).flat()] as const;
  const ruled: OldParagraph = { ...plain, looks: [...(plain.looks ?? []), lines] };
  const text = textOf({ paragraphs: [cell('a'), ruled, cell('b'), ruled, cell('c'), plain] });
  const kinds = text.split('<w:tr>').map(part => {
    const borders = part.match(/<w:tblBorders>.*<\/w:tblBorders>/)?.[0] ?? '';
    return [...new Set(Array.from(borders.matchAll(/w:val="(\w+)"/g), ([, kind]) => kind))].join();
  });
  // The first piece lies before the first row and has the lines of the whole table. Rows "a" and
  // "b" agree with it and say nothing; "c" must state `nil`, or it would take the table's lines.
  assert.deepEqual(kinds, ['single', '', '', 'nil']);
});

test('text behind the last cell is usual text, also when it says that it lies in a table', () => {
  // "in" is followed by the end of a cell and so is the first paragraph of that cell. "out" has
  // the same look, but no cell or row ends behind it.
  const inTable = [[0x2416, 1]] as const;
  const text = textOf({
    paragraphs: [
      ...[paragraph('in\r', inTable), cell('side'), row(0, 1000)],
      ...[paragraph('out\r', inTable), paragraph('after\r')],
    ],
  });
  const [table = '', behind = ''] = text.split('</w:tbl>');
  assert.match(table, />in<.*>side</);
  assert.match(behind, /^<w:p><w:r><w:t [^>]*>out<.*>after</);
});

test('the codes of fields get their English names, and one that is open at the end of its cell is closed there', () => {
  // The name is in French on purpose: 88 in the table below says which field it is, whatever the
  // language of the text. The sign \x14 stands at `code.length - 1`, the second position there.
  const code = '\x13 LIENHYPERTEXTE "http://a.example" \x14';
  const text = textOf({
    paragraphs: [
      { runs: [{ text: `${code}there\x15\r`, looks: special }] },
      { runs: [{ text: '\x13 PAGE \x141\x07', looks: special }], looks: [[0x2416, 1]] },
      row(0, 1000),
      paragraph('\r'),
    ],
    tables: {
      16: plex(
        [0, code.length - 1, 200],
        [
          [0x13, 88],
          [0x14, 0],
        ],
      ),
    },
  });
  assert.match(
    text,
    /<w:instrText[^>]*> <\/w:instrText>|<w:instrText[^>]*> HYPERLINK "http:\/\/a\.example" </,
  );
  // The PAGE field has no \x15, so its end has to be added. Without it the counts would differ,
  // and the field would run on out of its cell.
  const [begun, ended] = ['begin', 'end'].map(kind => text.split(`fldCharType="${kind}"`).length);
  assert.equal(begun, ended);
  assert.match(text, /fldCharType="end"\/><\/w:r><\/w:p><\/w:tc>/);
});

test('notes stand in a part of their own, each with the sign that the text has', () => {
  // The main text has 7 letters, with the reference at 4, behind "Text". The notes' text has 10:
  // the sign, " A note" and the mark make 9, and a last mark closes it, hence the positions 0, 9
  // and 10.
  const parts = partsOf({
    paragraphs: [
      { runs: [{ text: 'Text' }, { text: '\x02', looks: special }, { text: '.\r' }] },
      { runs: [{ text: '\x02', looks: special }, { text: ' A note\r' }] },
      paragraph('\r'),
    ],
    stories: { 4: 10 },
    tables: { 2: plex([4, 7], [word(1)]), 3: plex([0, 9, 10], []) },
  });
  assert.match(parts['word/document.xml']!, /Text<\/w:t><\/w:r><w:r><w:footnoteReference w:id="1"\/><\/w:r>/);
  assert.match(
    parts['word/footnotes.xml']!,
    /<w:footnote w:id="1"><w:p><w:r><w:footnoteRef\/><\/w:r><w:r><w:t xml:space="preserve"> A note/,
  );
});

test('a section ends in its last paragraph, and the last one behind the text', () => {
  // "One\f" and "Two\r" have 4 letters each, so the sections end at 4 and 8. The first one's
  // properties go into its last paragraph, the second one's behind all paragraphs. Columns are
  // stored as one less than their number: 1 becomes `w:num="2"`.
  const document = partsOf({
    paragraphs: [paragraph('One\f'), paragraph('Two\r')],
    sections: [
      { end: 4, looks: [[0xb01f, ...word(8000)]] },
      {
        end: 8,
        looks: [
          [0x3009, 0],
          [0x500b, 1, 0],
        ],
      },
    ],
  })['word/document.xml']!;
  assert.match(document, /<w:p><w:pPr><w:sectPr><w:pgSz w:w="8000"[^>]*>.*?<\/w:sectPr><\/w:pPr><w:r>.*?One/);
  assert.match(
    document,
    /Two<\/w:t><\/w:r><\/w:p><w:sectPr><w:type w:val="continuous"\/>.*?<w:cols w:num="2"/,
  );
});

/** A table of texts with two bytes for each letter. */
const texts = (...all: readonly string[]) =>
  Uint8Array.from([
    ...word(0xffff),
    ...word(all.length),
    ...word(0),
    ...all.flatMap(text => [...word(text.length), ...letters(text)]),
  ]);
const letters = (text: string) => [...text].flatMap(letter => word(letter.charCodeAt(0)));

test('tracked changes keep who made them and when, and text that went stays until somebody accepts it', () => {
  // Years count from 1900, so 103 is 2003. Month, day, hour and minute follow in lower bits: 4, 5,
  // 6 and 7 make 2003-04-05T06:07.
  const dttm = (103 << 20) | (4 << 16) | (5 << 11) | (6 << 6) | 7;
  // Three looks for one change: that it is one, who made it, and when. `who` points into the table
  // of names from 0, so that 1 is "Ann".
  const by = (flag: number, who: number, when: number) =>
    [
      [flag, 0x81],
      [who, ...word(1)],
      [when, ...long(dttm)],
    ] as const;
  const text = textOf({
    paragraphs: [
      {
        runs: [
          { text: 'new', looks: by(0x0801, 0x4804, 0x6805) },
          { text: 'old', looks: by(0x0800, 0x4863, 0x6864) },
          { text: '\r' },
        ],
      },
    ],
    tables: { 51: texts('Unknown', 'Ann') },
  });
  const who = 'w:author="Ann" w:date="2003-04-05T06:07:00Z"';
  // New and removed text have codes of their own for all three looks, but must give the same
  // author and date. Text that went has to stand in `w:delText`.
  assert.match(text, new RegExp(`<w:ins w:id="\\d+" ${who}><w:r><w:t [^>]*>new</w:t></w:r></w:ins>`));
  assert.match(
    text,
    new RegExp(`<w:del w:id="\\d+" ${who}><w:r><w:delText [^>]*>old</w:delText></w:r></w:del>`),
  );
});

/**
 * The header of a drawing record: its instance above four bits that stay 0, its type, and the
 * length of what follows. Records of workbooks are built differently and come in as
 * `workbookRecord`.
 */
const record = (type: number, instance: number, ...body: readonly number[]) => [
  ...word(instance << 4),
  ...word(type),
  ...long(body.length),
  ...body,
];

/** A stream with one picture: an inch by two, and half as wide as it was. */
function storedPicture(): Uint8Array {
  // 17 bytes stand before the picture's own, which are just 1, 2 and 3. It is still stored as
  // .png, as the type of the record decides and not what the bytes hold.
  const png = record(0xf01e, 0x6e0, ...Array(17).fill(0), 1, 2, 3);
  // The record around the picture has 36 bytes of its own before it.
  const stored = record(0xf007, 6, ...Array(36).fill(0), ...png);
  const head = new Uint8Array(68);
  const view = new DataView(head.buffer);
  // The first number covers the header and the picture together.
  view.setInt32(0, head.length + stored.length, true);
  // Its header's size and its kind come first.
  for (const [at, value] of [
    [4, 68],
    [6, 0x64],
    [28, 1440],
    [30, 2880],
    [32, 500],
    [34, 1000],
  ] as const)
    view.setUint16(at, value, true);
  return Uint8Array.from([...head, ...stored]);
}

/**
 * The number 0 is the place in the `Data` stream at which `storedPicture` begins. Both uses below
 * share it.
 */
const picture = {
  text: '\x01',
  looks: [
    [0x6a03, ...long(0)],
    [0x0855, 1],
  ],
} as const;

test('a picture in the text shows in its size, stored once however often it stands there', () => {
  const parts = partsOf({
    paragraphs: [{ runs: [picture, { text: ' ' }, picture, { text: '\r' }] }],
    streams: { Data: storedPicture() },
  });
  const document = parts['word/document.xml']!;
  // 1440 twips are an inch, or 914400 units; at 500 of 1000 that leaves 457200. The height of 2880
  // twips is two inches and stays whole, 1828800.
  assert.equal(document.match(/<wp:extent cx="457200" cy="1828800"\/>/g)?.length, 2);
  assert.deepEqual(
    Object.keys(parts).filter(name => name.includes('media')),
    ['word/media/image1.png'],
  );
});

test('objects of other programs keep their files behind their pictures, and whoever opens the document hears of lost ones', () => {
  const programs = ['Excel.Sheet.8', 'Equation.3', 'Gone.1'];
  const codes = programs.map(program => `\x13 EMBED ${program} `);
  // The look of \x14 holds the number of the object's storage: 1 leads to `ObjectPool/_1`. There
  // is none for the third program, and that is the object that gets lost.
  const runs = codes.flatMap((code, index) => [
    { text: code, looks: special },
    { text: '\x14', looks: [[0x6a03, ...long(index + 1)], ...special] as const },
    picture,
    { text: '\x15', looks: special },
  ]);
  let at = 0;
  // Each field is its code and three signs: \x14, the picture and \x15. The first code has 22
  // letters, so its marks are at 0, 22 and 24, and the next field begins at 25.
  const marks = codes.flatMap(code => {
    const start = at;
    at += code.length + 3;
    return [start, start + code.length, at - 1];
  });
  const kinds = codes.flatMap(() => [
    [0x13, 58],
    [0x14, 0],
    [0x15, 0],
  ]);
  // Rows 1 to 4 and columns 0 to 2, counted from 0, are the cells that the object shows: A2:C5.
  const shownCells = workbookRecord(0xde, word(0), word(1), word(4), 0, 2);
  const equation = Uint8Array.of(1, 2, 3);
  // Any 16 bytes that can be found again. They are stored with the storage `_2` itself as its
  // program, not in a stream.
  const equationEditor = Uint8Array.from({ length: 16 }, (_, index) => index + 1);
  const streams = oldWordStreams({
    paragraphs: [{ runs: [...runs, { text: '\r' }] }],
    tables: { 16: plex([...marks, 1000], kinds) },
    streams: {
      Data: storedPicture(),
      'ObjectPool/_1/Workbook': oldWorkbookStream({ book: [shownCells], sheets: { Costs: [] } }),
      'ObjectPool/_2/Equation Native': equation,
      'ObjectPool/_2/Pool/More': equation,
    },
  });
  const { bytes, notice } = convert(writeCompoundFile(streams, { 'ObjectPool/_2': equationEditor }));
  assert.match(notice ?? '', /Not converted: 1 object of another program, whose picture stays\./);
  const parts = unzipSync(bytes);
  const document = strFromU8(parts['word/document.xml']!);
  const objects = [...document.matchAll(/<w:object .*? ProgID="([^"]*)".*?<\/w:object>/g)].map(
    ([, id]) => id,
  );
  // The workbook was converted, and its program's name changes with it; the equation keeps both
  // file and name.
  assert.deepEqual(objects, ['Excel.Sheet.12', 'Equation.3']);
  // The one picture outside of an object is that of the lost one.
  assert.equal(document.match(/<wp:inline /g)?.length, 1);
  const workbook = unzipSync(parts['word/embeddings/Microsoft_Excel_Worksheet1.xlsx']!)['xl/workbook.xml']!;
  assert.match(strFromU8(workbook), /<sheet name="Costs".*<oleSize ref="A2:C5"\/>/);
  const file = parts['word/embeddings/oleObject1.bin']!;
  // A stream in a storage of its own must come along with its path, and the program's bytes with
  // the top storage.
  assert.deepEqual(new CompoundFile(file).stream('Pool/More'), equation);
  assert.ok(Buffer.from(file).includes(Buffer.from(equationEditor)));
});

test('a bookmark that ends with the text ends before its last mark; a second one of its name is left out', () => {
  // The text is 4 letters with its mark. Both bookmarks reach from 1 to 4, behind the mark, where
  // no markup can stand inside the paragraph; so the end moves before it. "Here" and "HERE" count
  // as one name, since case doesn't matter.
  const text = textOf({
    paragraphs: [paragraph('abc\r')],
    tables: {
      21: texts('Here', 'HERE'),
      22: plex([1, 1, 4], [long(0), long(1)]),
      23: plex([4, 4, 5], []),
    },
  });
  assert.match(
    text,
    /a<\/w:t><\/w:r><w:bookmarkStart w:id="\d+" w:name="Here"\/><w:r>.*?bc<\/w:t><\/w:r><w:bookmarkEnd w:id="\d+"\/><\/w:p>$/,
  );
  assert.equal(text.match(/bookmarkStart/g)?.length, 1);
});

test('a file that lost what tells how its text looks opens as plain text, and says so', () => {
  const streams = oldWordStreams({ paragraphs: [paragraph('Kept\r')] });
  // The empty table stream comes last and so replaces the good one. The text itself lies in
  // `WordDocument` and can still be read.
  const { bytes, notice } = convert(writeCompoundFile({ ...streams, '1Table': new Uint8Array() }));
  assert.match(strFromU8(unzipSync(bytes)['word/document.xml']!), /<w:t xml:space="preserve">Kept</);
  assert.match(notice!, /Not converted: all formatting/);
});

test('files that can not be converted are refused with the reason', () => {
  const { WordDocument: stream, ...others } = oldWordStreams({ paragraphs: [paragraph('x\r')] });
  // Works on a copy, so that each case differs from a good file in nothing but its own bytes.
  const changed = (at: number, ...bytes: readonly number[]) => {
    const copy = stream!.slice();
    copy.set(bytes, at);
    return writeCompoundFile({ ...others, WordDocument: copy });
  };
  // The refusal for a password must also name the file to save as, Old.docx. A file of Word 2 is
  // known by its first two bytes, both inside a compound file and as bare bytes without one.
  const cases: readonly (readonly [Uint8Array, RegExp])[] = [
    [changed(11, 3), /^Old\.doc is password-protected.*Old\.docx/],
    [changed(2, 191), /isn't a Word 97-2003 document or it is damaged/],
    [changed(0, 0xdb, 0xa5), /was made by Word 2/],
    [Uint8Array.of(0xdb, 0xa5, 45, 0, 0, 0, 0, 0), /was made by Word 2/],
    [new Uint8Array(600), /damaged/],
  ];
  for (const [bytes, reason] of cases)
    assert.throws(() => convert(bytes), { name: 'UserFacingError', message: reason });
});

test('old documents open with their formatting, or are refused in words', { timeout: 120_000 }, () => {
  for (const file of sampleFiles('doc')) {
    try {
      const { kind, bytes, notice } = convert(readFileSync(file), basename(file));
      // Other losses may be noted, but falling back to plain text counts as a failure for these
      // files.
      assert.doesNotMatch(notice ?? '', /all formatting/, file);
      if (kind === 'docx') assert.ok(parseDocx(bytes).sections!.length > 0, file);
    } catch (error) {
      // Failed assertions from above land here too. They have another name than `UserFacingError`,
      // so they still fail the test, with the file and the stack in the message.
      assert.equal((error as Error).name, 'UserFacingError', `${file}: ${(error as Error).stack}`);
    }
  }
});
