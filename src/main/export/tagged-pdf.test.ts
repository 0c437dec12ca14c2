/*
 * Exports small scenes with a structure and reads the tags back from the bytes of the PDF. What
 * joins the two sides is the address: a primitive's source is matched with the elements of the
 * structure. One helper collects the marked runs in the page contents, the other lays open the
 * file's objects, and the table test also lets a PDF reader walk the tree. The last test checks
 * the bounds of a structure without making a file.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inflateSync } from 'node:zlib';
import { getDocumentProxy } from 'unpdf';
import { isPdfStructure, type PdfStructure } from '#painting/pdf/tags/structure.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { scenesToPdf } from './scenes-to-pdf.ts';

const font = { family: 'Arial', size: 10, color: '#000000' };
/**
 * The extras are spread last, so they can replace x as well as add a clip or a link.
 */
const text = (address: string, y: number, more = {}): Primitive => ({
  kind: 'text',
  x: 10,
  y,
  text: 'a',
  font,
  source: { part: 'main', address },
  ...more,
});
/**
 * Has no source and so no place in the structure: it is expected as an artifact.
 */
const line: Primitive = { kind: 'rect', x: 0, y: 0, width: 50, height: 1, fill: '#ff0000' };
/**
 * Its objectId is the key under which the structure's figures hold the alternative text.
 */
const picture: Primitive = { ...line, source: { part: 'main', address: 'b/1/r/2', objectId: 'main#1' } };
const page = (...primitives: Primitive[]): Scene => ({
  width: 100,
  height: 100,
  diagnostics: [],
  primitives,
});

/**
 * `b/1` stands here twice: the text at exactly `b/1` is expected in the Lbl, those deeper, such as
 * `b/1/r/0`, in the P.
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
  // In latin1 one character is one byte, so positions found in the string also hold for the
  // buffer.
  const streams = file.toString('latin1').matchAll(/\/Length (\d+)[\s\S]*?>>\s*stream\r?\n/g);
  return Array.from(streams, ({ index, 0: head, 1: length }) => {
    const start = index + head.length;
    const data = file.subarray(start, start + Number(length));
    const content = data[0] === 0x78 ? inflateSync(data).toString('latin1') : '';
    // Keeps only the lines that open or close a run. Streams without any, such as those of fonts,
    // drop out, so the result has one entry for each page with runs.
    return content.match(/^\/\w+ (?:<<\/MCID \d+>> BDC|BMC)$|^EMC$/gm) ?? [];
  }).filter(runs => runs.length > 0);
}

/** The file's syntax, with the objects that are packed into streams. */
function syntaxOf(pdf: Uint8Array): string {
  const file = Buffer.from(pdf);
  // Objects packed into compressed streams would be invisible to a search through the plain file.
  const streams = file.toString('latin1').matchAll(/\/Type \/ObjStm[^>]*\/Length (\d+)>>\nstream\n/g);
  const packed = Array.from(streams, ({ index, 0: head, 1: length }) => {
    const start = index + head.length;
    return inflateSync(file.subarray(start, start + Number(length))).toString('latin1');
  });
  return [file.toString('latin1'), ...packed].join('\n');
}

test('what is painted is tagged with its place in the document, and all else is left out of the reading', async () => {
  // Spans x from 40 to 60 while the clipped texts start at 10. Their letter falls outside, yet
  // their runs are still expected.
  const clip = { x: 40, y: 40, width: 20, height: 20 };
  const pages = [
    page(text('hdr/0/r/0', 5), text('b/0/r/0', 20), text('b/0/r/1', 20), line, text('b/1', 30)),
    page(text('b/1/r/0', 50, { clip }), picture, text('b/1/r/3', 50, { clip })),
  ];
  // With one page to a batch, the pages come from separate canvases, and the tags must still fit
  // together in the merged file.
  const pdf = await scenesToPdf({ count: 2, page: index => pages[index]! }, { structure, pageBatchSize: 1 });
  const run = (type: string, id: number) => [`/${type} <</MCID ${id}>> BDC`, 'EMC'];
  const artifact = ['/Artifact BMC', 'EMC'];
  // Ids start at 0 again on each page. The two texts under `b/0` share one H1 run; the header,
  // whose address the structure lacks, is an artifact like the line.
  assert.deepEqual(runsOf(pdf), [
    [...artifact, ...run('H1', 0), ...artifact, ...run('Lbl', 1)],
    [...run('P', 0), ...run('Figure', 1), ...run('P', 2)],
  ]);
  const file = syntaxOf(pdf);
  // Document isn't in the structure above; it is the root around it. The P appears once although
  // it has two runs.
  const elements = Array.from(file.matchAll(/\/Type \/StructElem\n\/S \/(\w+)/g), ([, type]) => type);
  // The last paragraph is on no page.
  assert.deepEqual(elements.toSorted(), ['Document', 'Figure', 'H1', 'L', 'LBody', 'LI', 'Lbl', 'P']);
  assert.match(file, /\/S \/Figure\n.*\n\/Alt \(A red line\)/);
  assert.match(file, /\/MarkInfo <<\/Marked true>>\n\/StructTreeRoot \d+ 0 R/);
});

test('a tagged file says that it can be read aloud, and what it is called', async () => {
  const pages = { count: 1, page: () => page(text('b/0/r/0', 20)) };
  const info = { title: 'Bread & water – “new”' };
  const file = Buffer.from(await scenesToPdf(pages, { structure, info })).toString();
  const [, number] = /\/Metadata (\d+) 0 R/.exec(file)!;
  const [, length, stream] = new RegExp(
    `\\n${number} 0 obj\\n<</Type /Metadata\\n/Subtype /XML\\n/Length (\\d+)>>\\nstream\\n([^]*?)\\nendstream`,
  ).exec(file)!;
  // The length counts bytes, not characters: the dash and the two curly quotes take three bytes
  // each in UTF-8.
  assert.equal(Buffer.byteLength(stream!), Number(length));
  assert.match(stream!, />Bread &amp; water – “new”<.*<pdfuaid:part>1</);
  assert.doesNotMatch(stream!, /creator|language|Keywords/);
  // Without a structure there is no metadata stream, even when a title is given.
  assert.doesNotMatch(Buffer.from(await scenesToPdf(pages, { info })).toString(), /\/Metadata/);
});

test('a link is read where its text stands; a linked area comes last', async () => {
  const hyperlink = { uri: 'https://example.com/' };
  const linked = { hyperlink, hyperlinkWidth: 20 };
  const area: Primitive = { ...line, hyperlink };
  const scene = page(text('b/0/r/0', 20), text('b/0/r/1', 20, linked), text('b/0/r/2', 20), area);
  const pdf = await scenesToPdf({ count: 1, page: () => scene }, { structure });
  // Five characters are enough to tell the kinds apart. The link in the middle splits the heading
  // into two runs, and the area is painted as an artifact.
  assert.deepEqual(
    runsOf(pdf)[0]!
      .filter(each => each !== 'EMC')
      .map(each => each.slice(0, 5)),
    ['/H1 <', '/Link', '/H1 <', '/Arti'],
  );
  const file = syntaxOf(pdf);
  const kids = (type: string) => [...file.matchAll(new RegExp(`/S /${type}\\n/P .*\\n/K \\[(.*)\\]`, 'g'))];
  // The heading's children in reading order: run 0, a reference to the link element, run 2.
  assert.match(kids('H1')[0]![1]!, /^<<.*\/MCID 0>> \d+ 0 R <<.*\/MCID 2>>$/);
  const [first, second] = kids('Link');
  // The first link holds its text, run 1, and its annotation; the second has only the annotation,
  // as its area is no tagged content.
  assert.match(first![1]!, /\/MCID 1>> <<\/Type \/OBJR/);
  assert.match(second![1]!, /^<<\/Type \/OBJR/);
  // The space in the pattern keeps the pages' own /StructParents out, so these are the keys of the
  // two annotations.
  assert.deepEqual(
    Array.from(file.matchAll(/\/StructParent (\d+)/g), ([, key]) => key),
    ['1', '2'],
  );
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
  // Cell 7 gets row 1, column 1. The remainders keep x at 96 and y at 94 or less, inside the page
  // of 100.
  const cells = Array.from({ length: rows * columns }, (_, at) =>
    text(address(Math.floor(at / columns), at % columns), 5 + (at % 90), { x: at % 97 }),
  );
  const pdf = await scenesToPdf({ count: 1, page: () => page(...cells) }, { structure: table });
  // The same cells without tags, so the difference in size is what tagging costs: under 40 bytes
  // for each of 2400 cells, 96,000 in all.
  const plain = await scenesToPdf({ count: 1, page: () => page(...cells) });
  const perCell = (pdf.length - plain.length) / cells.length;
  assert.ok(perCell < 40, `${perCell} bytes for each cell`);
  const read = await getDocumentProxy(pdf);
  const tree = await (await read.getPage(1)).getStructTree();
  const [document] = tree!.children as { children: { role: string; children: { role: string }[] }[] }[];
  assert.equal(document!.children.length, rows);
  assert.deepEqual(
    document!.children.at(-1)!.children.map(({ role }) => role),
    Array(columns).fill('TD'),
  );
});

test('a structure is taken only within its bounds', () => {
  // Puts as many Divs as the depth says around one P; 64 are still taken, 65 are not.
  const nested = (depth: number): object[] =>
    depth === 0 ? [{ type: 'P' }] : [{ type: 'Div', children: nested(depth - 1) }];
  // A type is written into the file as a PDF name, so one with `>>` in it could end its dictionary
  // early. Spans may be large but must be whole, and figures must be an object with an object for
  // each key.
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
    // Cut short because the largest case would otherwise print half a million elements.
    assert.equal(isPdfStructure(value), isTaken, JSON.stringify(value).slice(0, 80));
  }
});
