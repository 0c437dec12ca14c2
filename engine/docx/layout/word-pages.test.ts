/*
 * Checks that pages kept across edits equal those laid out afresh, and that pages an edit doesn't
 * reach stay the same records. Word markup is built from strings and parsed, then edits are made
 * on copies of the parsed model, so untouched blocks keep their identity and `update` can
 * recognise them. After `update` and `layOut`, content is compared with a second `WordPages` over
 * the same model, or page records with those taken before the edit. As the strict assert module is
 * used, `equal` on pages means the very same object, while `deepEqual` compares content.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTable } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { randomBelow } from '#test-support/random-below.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { lineOffsets } from './places/line-offsets.ts';
import { pageLines } from './places/page-lines.ts';
import { layoutDocument, WordPages } from './word-pages.ts';

const words = 'one three fifteen seven eleven twenty-two ';

/**
 * The index varies the layout: multiples of 7 stay with the next paragraph, multiples of 23 start
 * a page, and the length runs from 0 to 10 repetitions. Index 3 gives 21 % 11 = 10 of them, index
 * 11 gives none.
 */
const paragraph = (index: number) =>
  `<w:p><w:pPr>${index % 7 === 0 ? '<w:keepNext/>' : ''}${index % 23 === 0 ? '<w:pageBreakBefore/>' : ''}</w:pPr><w:r><w:t xml:space="preserve">${words.repeat((index * 7) % 11)}</w:t></w:r></w:p>`;

const table = (properties: string) =>
  `<w:tbl><w:tblPr>${properties}</w:tblPr><w:tblGrid><w:gridCol w:w="3000"/><w:gridCol w:w="3000"/></w:tblGrid>${`<w:tr><w:tc><w:p><w:r><w:t>${words}</w:t></w:r></w:p></w:tc><w:tc><w:p/></w:tc></w:tr>`.repeat(70)}</w:tbl>`;

/** Changes a paragraph, or a row of a table: its text, and whether it is there once, twice or not at all. */
function withText(block: WordBlock, text: string, random: (below: number) => number): WordBlock {
  // Tables recurse into the first cell of one random row, so its paragraphs take the branch below.
  if (block.kind === 'table') {
    const at = random(block.rows.length);
    const row = block.rows[at]!;
    const [first, ...others] = row.cells;
    const paragraphs = first!.paragraphs.map(each => withText(each, text, random) as WordParagraph);
    const changed = { ...row, cells: [{ ...first!, paragraphs }, ...others] };
    // The draw picks replace, insert behind the old row, or delete. At three rows or fewer it is
    // always replace, so repeated edits never empty a table.
    const rows = [[changed], [row, changed], []][block.rows.length > 3 ? random(3) : 0]!;
    return { ...block, rows: block.rows.toSpliced(at, 1, ...rows) };
  }
  // Only the first run survives, with its own properties and the new text; a paragraph without
  // runs comes back as the same record, which makes the edit an empty one.
  const { runs } = block;
  return runs.length ? { ...block, runs: [{ ...runs[0]!, text }] } : block;
}

test('pages after any edits equal those of a layout from the beginning', () => {
  // Indexes 20, 60 and 100 become tables; the first has no layout property, the other two have
  // fixed columns.
  const blocks = Array.from({ length: 120 }, (_, index) =>
    index % 40 === 20 ? table(index > 40 ? '<w:tblLayout w:type="fixed"/>' : '') : paragraph(index),
  );
  let doc: WordDocumentModel = parseDocx(wordFile(blocks.join('')));
  // This one instance lives through all the steps, so anything wrongly kept by one edit shows up
  // in a later comparison.
  const pages = new WordPages(doc, simpleMeasurer);
  pages.layOut();
  const random = randomBelow(7);
  for (let step = 0; step < 80; step++) {
    const tables = doc.blocks.flatMap((block, index) => (block.kind === 'table' ? [index] : []));
    // Odd steps aim at a table while there is one, since a plain draw among some 120 blocks would
    // seldom hit one.
    const at = step % 2 && tables.length ? tables[random(tables.length)]! : random(doc.blocks.length);
    const block = doc.blocks[at]!;
    // An inserted copy needs a source address of its own, or two blocks would claim the same
    // place; the step number keeps it unique.
    const source = { ...block.source, address: `body/new${step}` };
    // Replace, delete, insert a copy behind, or fill with one unbreakable word of up to 299
    // letters. All four candidates are built before `random(4)` chooses, so each step draws
    // numbers for the unused ones too.
    const edited = [
      [withText(block, words.repeat(random(12)), random)],
      [],
      [block, { ...withText(block, 'new', random), source } as WordParagraph],
      [withText(block, 'x'.repeat(random(300)), random)],
    ][random(4)]!;
    const now = doc.blocks.toSpliced(at, 1, ...edited);
    // The section's end has to follow the number of blocks: after a deletion that leaves 119, it
    // is 119.
    doc = {
      ...doc,
      blocks: now,
      sections: doc.sections!.map(section => ({ ...section, endBlock: now.length })),
    };
    pages.update(doc);
    // Some steps go on without finishing the layout, so that the next `update` also meets pages
    // still waiting from the edit before.
    if (random(3) === 0) continue;
    pages.layOut();
    const whole = new WordPages(doc, simpleMeasurer);
    whole.layOut();
    assert.equal(pages.count, whole.count, `step ${step}`);
    for (let page = 0; page < whole.count; page++) {
      assert.deepEqual(pages.scene(page), whole.scene(page), `step ${step}, page ${page}`);
    }
  }
});

test('a row that becomes a heading stands above its table on every page', () => {
  const file = (more: string) => {
    const rows = Array.from({ length: 200 }, (_, row) => {
      const text = `<w:tc><w:p><w:r><w:t>row${row}</w:t></w:r></w:p></w:tc>`;
      return `<w:tr>${row === 0 ? more : ''}${text}</w:tr>`;
    });
    return parseDocx(
      wordFile(`<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid>${rows.join('')}</w:tbl><w:p/>`),
    );
  };
  const plain = file('');
  const [before, after] = [plain, file('<w:trPr><w:tblHeader/></w:trPr>')].map(
    doc => doc.blocks[0] as WordTable,
  );
  // Only the first row comes from the other parse; the rest are the records of `plain`, so the
  // edit is confined to that row.
  const headed = {
    ...plain,
    blocks: [{ ...before!, rows: [after!.rows[0]!, ...before!.rows.slice(1)] }, plain.blocks[1]!],
  };
  const pages = new WordPages(plain, simpleMeasurer);
  // Reads the second page anew at each call, because a heading row shows itself only where the
  // table continues.
  const firstRow = () => pageLines(pages.page(1))[0]!.placed.line.runs[0]!.text;
  pages.layOut();
  assert.notEqual(firstRow(), 'row0');
  // Both directions matter: the edit lies on the first page, yet the repeated row must appear on
  // the second and vanish again.
  for (const [doc, isHeaded] of [
    [headed, true],
    [plain, false],
  ] as const) {
    pages.update(doc);
    pages.layOut();
    assert.equal(firstRow() === 'row0', isHeaded);
  }
});

const field = (code: string, result: string) =>
  `<w:fldSimple w:instr=" ${code} "><w:r><w:t>${result}</w:t></w:r></w:fldSimple>`;

/**
 * The note's mark is the last paragraph, far from the first page, and the two titles give the
 * header's STYLEREF different answers at the beginning and the end. Each field is saved with the
 * result `?`, one character long, so a computed value can't be mistaken for the saved one.
 */
function bookOf(header: string, note: string): WordDocumentModel {
  const texts = Array.from({ length: 60 }, (_, index) => paragraph(index + 1)).join('');
  const heading = (text: string) =>
    `<w:p><w:pPr><w:pStyle w:val="Title"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const mark = '<w:p><w:r><w:footnoteReference w:id="1"/></w:r></w:p>';
  const section = '<w:sectPr><w:headerReference w:type="default" r:id="rId1"/></w:sectPr>';
  const body = `${heading('Beginning')}${texts}${heading('End')}${texts}${mark}${section}`;
  return parseDocx(
    wordFile(body, {
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/header1.xml': 'wordprocessingml.header',
        'word/footnotes.xml': 'wordprocessingml.footnotes',
        'word/styles.xml': 'wordprocessingml.styles',
      }),
      'word/_rels/document.xml.rels': relationships({
        rId1: ['header', 'header1.xml'],
        rId2: ['footnotes', 'footnotes.xml'],
        rId3: ['styles', 'styles.xml'],
      }),
      'word/styles.xml': `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:styleId="Title"><w:name w:val="Title"/></w:style></w:styles>`,
      'word/header1.xml': `<w:hdr ${wordNamespaces}><w:p><w:r><w:t xml:space="preserve">${header}</w:t></w:r>${field('PAGE', '?')}${field('NUMPAGES', '?')}${field('STYLEREF Title', '?')}</w:p></w:hdr>`,
      'word/footnotes.xml': `<w:footnotes ${wordNamespaces}><w:footnote w:id="1"><w:p><w:r><w:t>${note}</w:t></w:r></w:p></w:footnote></w:footnotes>`,
    }),
  );
}

const headerOf = (pages: WordPages, page: number) =>
  pageLines(pages.page(page))
    .filter(({ story }) => story?.kind === 'header')
    .flatMap(({ placed }) => placed.line.runs.map(piece => piece.text))
    .join('');

test('headers show their page; what is typed into them and into notes leaves the text alone', () => {
  const doc = bookOf('p', 'note');
  const pages = new WordPages(doc, simpleMeasurer);
  pages.layOut();
  const count = pages.count;
  // The parts join without separators: with 12 pages, the first header would read `p112Beginning`.
  assert.deepEqual(
    [headerOf(pages, 0), headerOf(pages, count - 1)],
    [`p1${count}Beginning`, `p${count}${count}End`],
  );
  // Places count what is saved, so that a caret behind the last field stands there on every page.
  const header = pageLines(pages.page(0)).find(({ story }) => story?.kind === 'header')!;
  assert.deepEqual(lineOffsets(header.placed), { from: 0, to: 'p???'.length });
  const changed = bookOf('page ', `note ${words.repeat(20)}`);
  const { sections, notes } = changed;
  // Header and note come from the second book while the blocks remain those of `doc`, so no body
  // paragraph counts as edited.
  const edited = { ...doc, sections: sections!, notes };
  const lines = (page: number) => pageLines(pages.page(page)).filter(({ story }) => !story);
  const before = lines(0).map(({ placed }) => placed);
  pages.update(edited);
  pages.layOut();
  assert.deepEqual(
    lines(0).map(({ placed }) => placed),
    before,
  );
  const whole = new WordPages(edited, simpleMeasurer);
  whole.layOut();
  assert.equal(pages.count, whole.count);
  for (let page = 0; page < whole.count; page++) assert.deepEqual(pages.scene(page), whole.scene(page));
  // The longer note may add pages, so the total is taken from the fresh layout and not from
  // `count`.
  assert.equal(headerOf(pages, 0), `page 1${whole.count}Beginning`);
});

test('a letter lays out no other page again, whatever notes the document has', () => {
  const read = bookOf('p', 'note');
  const [mark] = read.blocks.slice(-1);
  // With the mark moved to the front, the note belongs to the first page while the typing happens
  // at the end.
  const doc = { ...read, blocks: [mark!, ...read.blocks.slice(0, -1)] };
  const pages = new WordPages(doc, simpleMeasurer);
  pages.layOut();
  // The last three pages are left out, as the edit may cause them to be laid out again.
  const earlier = Array.from({ length: pages.count - 3 }, (_, page) => pages.page(page));
  // Read anew, notes have records of their own.
  const { notes } = bookOf('p', 'note');
  // Finds the last paragraph with text; the final generated one has 420 % 11 = 2 repetitions, so
  // it qualifies.
  const last = doc.blocks.findLastIndex(block => block.kind === 'paragraph' && block.runs[0]?.text);
  const edited = withText(doc.blocks[last]!, 'typed', () => 0);
  pages.update({ ...doc, notes, blocks: doc.blocks.with(last, edited) });
  pages.layOut();
  for (const [page, before] of earlier.entries()) assert.equal(pages.page(page), before, `page ${page}`);
});

test('a letter in a cell over many pages shows at once, and leaves the others as they are', () => {
  const cell = Array.from({ length: 900 }, (_, index) => `<w:p><w:r><w:t>${index}</w:t></w:r></w:p>`).join(
    '',
  );
  const doc = parseDocx(
    wordFile(
      `<w:tbl><w:tblPr><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid><w:gridCol w:w="3000"/></w:tblGrid><w:tr><w:tc>${cell}</w:tc></w:tr></w:tbl><w:p/>`,
    ),
  );
  const pages = new WordPages(doc, simpleMeasurer);
  pages.layOut();
  const before = Array.from({ length: pages.count }, (_, page) => pages.page(page));
  const table = doc.blocks[0] as WordTable;
  const [row] = table.rows;
  const { paragraphs } = row!.cells[0]!;
  // The callback is never called here, since a paragraph needs no random row.
  const typed = withText(paragraphs[500]!, 'typed', () => 0) as WordParagraph;
  const cells = [{ ...row!.cells[0]!, paragraphs: paragraphs.with(500, typed) }];
  pages.update({ ...doc, blocks: doc.blocks.with(0, { ...table, rows: [{ ...row!, cells }] }) });
  // Compared before `layOut` runs, so these are pages that `update` alone replaced; the typed
  // paragraph must already be among them.
  const changed = before.flatMap((page, index) => (pages.page(index) === page ? [] : [index]));
  const shown = changed.flatMap(index => pageLines(pages.page(index)));
  assert.ok(shown.some(({ placed }) => placed.paragraph === typed));
  pages.layOut();
  // The page on which the cell begins and the one in front of the edit may have to be looked at again.
  const kept = before.filter((page, index) => pages.page(index) === page);
  // The two pages named above and the edit's own make up the three allowed; more than ten pages in
  // all keep that allowance from hiding a full new layout.
  assert.ok(before.length > 10 && kept.length >= before.length - 3);
});

test('charts stand in their place on the page', () => {
  const chart =
    '<chartSpace><chart><plotArea><pieChart><ser><val><numLit><pt idx="0"><v>1</v></pt></numLit></val></ser></pieChart></plotArea></chart></chartSpace>';
  const drawing =
    '<w:drawing><wp:inline><wp:extent cx="2540000" cy="1270000"/><wp:docPr id="1" name="Sales"/><a:graphic><a:graphicData><c:chart r:id="rId1"/></a:graphicData></a:graphic></wp:inline></w:drawing>';
  const file = wordFile(`<w:p><w:r>${drawing}</w:r></w:p>`, {
    'word/charts/chart1.xml': chart,
    'word/_rels/document.xml.rels': relationships({ rId1: ['chart', 'charts/chart1.xml'] }),
  });
  const [page] = layoutDocument(parseDocx(file), simpleMeasurer);
  const slice = page!.primitives.find(each => each.kind === 'path' && each.fill !== undefined);
  assert.ok(slice?.kind === 'path' && slice.clip, 'the slice is drawn');
  const { clip } = slice;
  assert.ok(slice.x >= clip.x && slice.y >= clip.y && slice.x + slice.width <= clip.x + clip.width);
  // At 12700 units to the point, the extent of 2540000 by 1270000 is 200 by 100 points; 72 points
  // are one inch from the page's edge.
  assert.ok(clip.x >= 72 && clip.y >= 72 && clip.width === 200 && clip.height === 100);
});
