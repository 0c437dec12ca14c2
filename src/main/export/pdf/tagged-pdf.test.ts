/*
 * Paints small scenes into PDFs and reads their tags back in two ways. `runsOf` searches the page
 * streams and lists the marked runs in the order of painting, while `readAloud` asks a PDF reader
 * for the structure tree and writes it as one line for each page. What ties the two together is
 * the address in a primitive's source, which is looked up among the elements of the structure and
 * may go deeper than the element it belongs to. The last test needs no PDF and checks which
 * structures are accepted at all.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { getDocumentProxy } from 'unpdf';
import { isPdfStructure, type PdfStructure } from '#painting/pdf/tags/structure.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { scenesToPdf } from './scenes-to-pdf.ts';

const font = { family: 'Arial', size: 10, color: '#000000' };
const text = (address: string, y: number, more = {}): Primitive => ({
  kind: 'text',
  x: 10,
  y,
  text: 'a',
  font,
  source: { part: 'main', address },
  ...more,
});
const line: Primitive = { kind: 'rect', x: 0, y: 0, width: 50, height: 1, fill: '#ff0000' };
/**
 * The address leads to the `Figure` inside the paragraph `b/1`, and `objectId` to its alternative
 * text under `figures`.
 */
const picture: Primitive = { ...line, source: { part: 'main', address: 'b/1/r/2', objectId: 'main#1' } };
const page = (...primitives: Primitive[]): Scene => ({
  width: 100,
  height: 100,
  diagnostics: [],
  primitives,
});

/**
 * The label and the paragraph of the list item share `b/1`. Text with exactly this address is read
 * as the label, and text further down, such as `b/1/r/0`, as the paragraph.
 */
const structure: PdfStructure = {
  children: [
    { type: 'H1', address: 'b/0' },
    {
      type: 'L',
      children: [
        {
          type: 'LI',
          children: [
            { type: 'Lbl', address: 'b/1' },
            {
              type: 'LBody',
              children: [{ type: 'P', address: 'b/1', children: [{ type: 'Figure', address: 'b/1/r/2' }] }],
            },
          ],
        },
      ],
    },
    { type: 'P', address: 'b/2' },
  ],
  figures: { 'main#1': { alt: 'A red line' } },
};

/** The marked runs of each page, from the streams of the file. */
function runsOf(pdf: Uint8Array): string[][] {
  const file = Buffer.from(pdf);
  // Latin-1 makes one character of each byte, so an index in the string is also the offset in the
  // file.
  const streams = file.toString('latin1').matchAll(/\/Length (\d+)[\s\S]*?>>\s*stream\r?\n/g);
  return Array.from(streams, ({ index, 0: head, 1: length }) => {
    const start = index + head.length;
    const data = file.subarray(start, start + Number(length));
    // 0x78 is the usual first byte of zlib data. Other streams count as empty, and those without
    // marks drop out below, which leaves the pages.
    const content = data[0] === 0x78 ? inflateSync(data).toString('latin1') : '';
    return content.match(/^\/\w+ (?:<<\/MCID \d+>> BDC|BMC)$|^EMC$/gm) ?? [];
  }).filter(runs => runs.length > 0);
}

interface ReadElement {
  readonly role?: string;
  readonly id?: string;
  readonly alt?: string;
  readonly children?: readonly ReadElement[];
}

/** What a reader finds of the structure on each page: roles with their content, runs by number, links as `link`. */
async function readAloud(pdf: Uint8Array): Promise<string[]> {
  // An entry without a role is content: an id that ends in `mc3` becomes `3`, and any other
  // becomes `link`.
  const told = ({ role, id, alt, children = [] }: ReadElement): string =>
    role
      ? `${role}${alt ? `“${alt}”` : ''}(${children.map(told).join(' ')})`
      : (/mc(\d+)$/.exec(id!)?.[1] ?? 'link');
  // Handed over without a copy, so the reader may take the bytes over. Tests that look at the
  // bytes themselves do so before they call this.
  const file = await getDocumentProxy(pdf);
  const pages = Array.from({ length: file.numPages }, async (_, index) => {
    const tree = await (await file.getPage(index + 1)).getStructTree();
    return (tree.children as ReadElement[]).map(told).join(' ');
  });
  return Promise.all(pages);
}

test('what is painted is tagged with its place in the document, and all else is left out of the reading', async () => {
  const clip = { x: 40, y: 40, width: 20, height: 20 };
  // The list item begins on the first page and goes on on the second. The header text has an
  // address that the structure lacks, and the line has no source, so both become artifacts.
  const pages = [
    page(text('hdr/0/r/0', 5), text('b/0/r/0', 20), text('b/0/r/1', 20), line, text('b/1', 30)),
    page(text('b/1/r/0', 50, { clip }), picture, text('b/1/r/3', 50, { clip })),
  ];
  // With one page to a batch, the tagger has to carry the structure from one batch to the next.
  const pdf = await scenesToPdf({ count: 2, page: index => pages[index]! }, { structure, pageBatchSize: 1 });
  const run = (type: string, id: number) => [`/${type} <</MCID ${id}>> BDC`, 'EMC'];
  const artifact = ['/Artifact BMC', 'EMC'];
  // Run numbers start at 0 on each page. The two texts of the heading stand next to each other and
  // share one run, while the picture splits its paragraph into runs 0 and 2.
  assert.deepEqual(runsOf(pdf), [
    [...artifact, ...run('H1', 0), ...artifact, ...run('Lbl', 1)],
    [...run('P', 0), ...run('Figure', 1), ...run('P', 2)],
  ]);
  assert.match(Buffer.from(pdf).toString('latin1'), /\/MarkInfo <<\/Marked true>>\n\/StructTreeRoot \d+ 0 R/);
  // The last paragraph is on no page.
  assert.deepEqual(await readAloud(pdf), [
    'Document(H1(0) L(LI(Lbl(1) LBody(P()))))',
    'Document(L(LI(Lbl() LBody(P(0 2 Figure“A red line”(1))))))',
  ]);
});

test('a tagged file says that it can be read aloud, and what it is called', async () => {
  const pages = { count: 1, page: () => page(text('b/0/r/0', 20)) };
  const info = { title: 'Bread & water – “new”' };
  const file = Buffer.from(await scenesToPdf(pages, { structure, info })).toString();
  // The catalog names the object that holds the metadata; its number then finds the stream itself.
  const [, number] = /\/Metadata (\d+) 0 R/.exec(file)!;
  const [, length, stream] = new RegExp(
    `\\n${number} 0 obj\\n<</Type /Metadata\\n/Subtype /XML\\n/Length (\\d+)>>\\nstream\\n([^]*?)\\nendstream`,
  ).exec(file)!;
  // Compared in bytes, as the curly quotes and the dash take three bytes each in UTF-8 but count
  // as one character.
  assert.equal(Buffer.byteLength(stream!), Number(length));
  assert.match(stream!, />Bread &amp; water – “new”<.*<pdfuaid:part>1</);
  assert.doesNotMatch(stream!, /creator|language|Keywords/);
  // Metadata is written only together with a structure: a title alone doesn't bring it.
  assert.doesNotMatch(Buffer.from(await scenesToPdf(pages, { info })).toString(), /\/Metadata/);
});

test('a link is read where its text stands; a linked area comes last', async () => {
  const hyperlink = { uri: 'https://example.com/' };
  const linked = { hyperlink, hyperlinkWidth: 20 };
  const area: Primitive = { ...line, hyperlink };
  const scene = page(text('b/0/r/0', 20), text('b/0/r/1', 20, linked), text('b/0/r/2', 20), area);
  const pdf = await scenesToPdf({ count: 1, page: () => scene }, { structure });
  // Five characters are enough to tell the marks apart. The linked text cuts the heading into runs
  // 0, 1 and 2; the area is painted as an artifact, yet its link still appears in the tree, with
  // no run of its own.
  assert.deepEqual(
    runsOf(pdf)[0]!
      .filter(each => each !== 'EMC')
      .map(each => each.slice(0, 5)),
    ['/H1 <', '/Link', '/H1 <', '/Arti'],
  );
  assert.deepEqual(await readAloud(pdf), ['Document(H1(0 Link(1 link) 2) Link(link))']);
});

test('a page on which a marker pen was used is read like others', async () => {
  const pen: Primitive = {
    kind: 'path',
    x: 10,
    y: 10,
    width: 50,
    height: 10,
    commands: [
      ['M', 0, 0],
      ['L', 50, 10],
    ],
    stroke: '#ffff00',
    strokeWidth: 5,
    blend: 'multiply',
  };
  // The pen stroke has no source, so it must neither take a run number nor disturb the count: the
  // paragraph behind it gets 1.
  const scene = page(text('b/0/r/0', 20), pen, text('b/2/r/0', 60));
  const pdf = await scenesToPdf({ count: 1, page: () => scene }, { structure });
  assert.deepEqual(await readAloud(pdf), ['Document(H1(0) P(1))']);
});

test('each page of cells is read as a table of its own', async () => {
  // `AA` is a later column than `B`, though it would come first by the alphabet. Row 3 has nothing
  // in `AA`, so an empty cell keeps its columns in line with row 2; the second page knows only its
  // own cell.
  const pages = [page(text('B2', 20), text('AA2', 20, { x: 40 }), text('B3', 30)), page(text('B2', 20))];
  const pdf = await scenesToPdf(
    { count: 2, page: index => pages[index]! },
    { structure: { children: [], cells: true } },
  );
  assert.deepEqual(await readAloud(pdf), [
    'Document(Table(TR(TD(0) TD(1)) TR(TD(2) TD())))',
    'Document(Table(TR(TD(0))))',
  ]);
});

test('a long table stays small, and readers find its cells in their order', async () => {
  const [rows, columns] = [400, 6];
  const address = (row: number, column: number) => `r/${row}/${column}`;
  const table: PdfStructure = {
    children: Array.from({ length: rows }, (_, row) => ({
      type: 'TR',
      children: Array.from({ length: columns }, (_, column) => ({
        type: 'TD',
        address: address(row, column),
      })),
    })),
  };
  // Cells are numbered row by row: 7 is row 1, column 1. Positions repeat and don't form a grid,
  // so the order can come only from the addresses.
  const cells = Array.from({ length: rows * columns }, (_, at) =>
    text(address(Math.floor(at / columns), at % columns), 5 + (at % 90), { x: at % 97 }),
  );
  const pdf = await scenesToPdf({ count: 1, page: () => page(...cells) }, { structure: table });
  const plain = await scenesToPdf({ count: 1, page: () => page(...cells) });
  // The same page without tags is subtracted, so only the cost of tagging is left, spread over
  // 2400 cells.
  const perCell = (pdf.length - plain.length) / cells.length;
  assert.ok(perCell < 12, `${perCell} bytes for each cell`);
  const [read] = await readAloud(pdf);
  // Row 1 holds runs 6 to 11, which shows that no number is skipped or swapped.
  const row = (at: number) =>
    `TR(${Array.from({ length: columns }, (_, column) => `TD(${at * columns + column})`).join(' ')})`;
  assert.equal(read, `Document(${Array.from({ length: rows }, (_, at) => row(at)).join(' ')})`);
});

test('a structure is taken only within its bounds', () => {
  // `nested(2)` is a paragraph within two `Div` elements. The bound lies between 64 and 65 of
  // them.
  const nested = (depth: number): object[] =>
    depth === 0 ? [{ type: 'P' }] : [{ type: 'Div', children: nested(depth - 1) }];
  // Besides depth, the cases cover type names with other characters, spans that aren't whole
  // numbers, `figures` of the wrong shape and too many elements. A very large span is accepted.
  const cases: [unknown, boolean][] = [
    [structure, true],
    [{ children: nested(64) }, true],
    [{ children: nested(65) }, false],
    [{ children: [{ type: 'P>> /Evil' }] }, false],
    [{ children: [{ type: 'TD', colSpan: 1000, rowSpan: 100_000 }] }, true],
    [{ children: [{ type: 'TD', colSpan: 2.5 }] }, false],
    [{ children: [], figures: [] }, false],
    [{ children: [], figures: { a: null } }, false],
    [{ children: Array(500_001).fill({ type: 'P' }) }, false],
  ];
  for (const [value, isTaken] of cases) {
    assert.equal(isPdfStructure(value), isTaken, JSON.stringify(value).slice(0, 80));
  }
});
