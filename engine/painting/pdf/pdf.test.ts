/*
 * Checks the PDF export from raw syntax up to links and bookmarks. Small builders make scenes and
 * text primitives with defaults, and `run` builds whole PDF files whose offsets hold, since the
 * merger takes finished files. Merged output is turned back into text and read with `readXref`, so
 * the reader under test here also checks the writer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Scene, TextPrimitive } from '#types/scene.ts';
import { isSafeLinkAddress, scenePdfLinks } from './links.ts';
import { HeadingSearch, isPdfOutline, outlineOnPages } from './outline.ts';
import { CanvasPdfMerger } from './pdf-merger.ts';
import { dictionaryEnd, fromLatin1, latin1, readXref } from './pdf-syntax.ts';

const scene = (...primitives: Scene['primitives']): Scene => ({
  width: 200,
  height: 300,
  diagnostics: [],
  primitives,
});
const text = (more: Partial<TextPrimitive>): TextPrimitive => ({
  kind: 'text',
  x: 0,
  y: 50,
  text: 'a',
  font: { family: 'Arial', size: 10, color: '#000000' },
  ...more,
});

test('a dictionary ends behind texts that hold its marks', () => {
  // In the first text the backslash keeps `)` from closing it, and of the five last marks one ends
  // `<3e3e`, two the inner dictionary and two the outer.
  for (const dictionary of ['<</A (>>\\)) /B <</C <3e3e>>>>>', '<</A <>>>', '<</A (a(b)>>)>>']) {
    // The extra `>>` behind each dictionary shows a scan that runs too far, as the result would
    // then exceed the length.
    assert.equal(dictionaryEnd(fromLatin1(`${dictionary} >> more`), 0), dictionary.length, dictionary);
  }
  // An unclosed text swallows the rest of the bytes, so the depth never returns to 0.
  assert.equal(dictionaryEnd(fromLatin1('<</A (b>>'), 0), undefined);
});

test('tables that lead back to each other, and tables of another kind, are not read', () => {
  // `/Prev 0` names the very table that starts at 0; the set of visited places ends what would be
  // an endless walk.
  const loop = 'xref\n0 0\ntrailer\n<</Prev 0>>\nstartxref\n0\n%%EOF';
  assert.equal(readXref(fromLatin1(loop)), undefined);
  assert.equal(readXref(fromLatin1('5 0 obj\n<</Type /XRef>>\nstartxref\n0\n%%EOF')), undefined);
});

/** A small file as a canvas writes it: a page with its content and a picture. */
function run(content: string, picture: string): Uint8Array {
  const stream = (data: string) => `<</Length ${data.length}>>\nstream\n${data}\nendstream`;
  const bodies = [
    '<</Type /Catalog /Pages 2 0 R>>',
    '<</Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 200 300]>>',
    '<</Type /Page /Parent 2 0 R /Contents 4 0 R /Resources <</XObject <</X 5 0 R>>>>>>',
    stream(content),
    stream(picture),
  ];
  let file = '%PDF-1.4\n';
  const offsets = bodies.map((body, index) => {
    // Taken before the object is appended. A string length serves as a byte offset only while each
    // character fits one byte.
    const at = file.length;
    file += `${index + 1} 0 obj\n${body}\nendobj\n`;
    return `${String(at).padStart(10, '0')} 00000 n \n`;
  });
  const at = file.length;
  // Six entries: the free object 0, which `readXref` skips, and the five bodies numbered from 1.
  const head = `xref\n0 6\n0000000000 65535 f \n${offsets.join('')}`;
  return fromLatin1(`${file}${head}trailer\n<</Size 6 /Root 1 0 R>>\nstartxref\n${at}\n%%EOF\n`);
}

test('runs become one file in which a repeated picture stands once', () => {
  const merger = new CanvasPdfMerger();
  const links = [{ box: { x: 10, y: 20, width: 30, height: 10 }, uri: 'https://a.org/ü (1)' }];
  merger.add(run('first endobj', 'logo'), [links]);
  merger.add(run('second', 'logo'), [[{ ...links[0]!, uri: undefined, anchor: 'top' }]] as never);
  const whole = merger.finish({ destinations: new Map([['top', { page: 0, top: 100 }]]) });
  const syntax = latin1(whole);
  assert.equal(syntax.match(/\nlogo\n/g)?.length, 1);
  // The word `endobj` inside the content must not be taken for the end of its object.
  assert.match(syntax, /first endobj\nendstream/);
  assert.match(syntax, /\/MediaBox \[0 0 200 300\]/);
  // PDF counts upwards from the bottom: on a page 300 high, a box from 20 to 30 becomes 270 to
  // 280.
  assert.match(
    syntax,
    /\/Rect \[10 270 40 280\]\n\/A <<\/S \/URI \/URI \(https:\/\/a\.org\/%C3%BC%20\\\(1\\\)\)/,
  );
  // The same turn for the destination: 300 - 100 = 200.
  assert.match(syntax, /\/Dest \[\d+ 0 R \/XYZ 0 200 0\]/);
  const index = readXref(whole)!;
  for (const [number, offset] of index.offsets) assert.ok(syntax.startsWith(`${number} 0 obj`, offset));
});

test('a run that is cut off ends the export, and no pages make no file', () => {
  // The first 200 bytes lack `startxref`, without which no table can be found.
  assert.throws(() => new CanvasPdfMerger().add(run('a', 'b').subarray(0, 200)), /not a readable PDF/);
  assert.throws(() => new CanvasPdfMerger().finish(), /no pages/);
});

test('only web and mail addresses become links', () => {
  // Blanks in front, capitals and a tab within the scheme don't change the answer, but an address
  // without a scheme is refused.
  const addresses: [string, boolean][] = [
    [' \tFiLe:///etc/passwd', false],
    ['\n  HTTPS://example.com', true],
    ['mailto:', true],
    ['ht\ttp://example.com', true],
    ['example.com', false],
    ['javascript:alert(1)', false],
  ];
  for (const [address, isSafe] of addresses) assert.equal(isSafeLinkAddress(address), isSafe, address);
});

test('pieces of one linked line are clicked as one, pieces of other lines are not', () => {
  const hyperlink = { uri: 'https://example.com' };
  const piece = (x: number, y: number, more: Partial<TextPrimitive> = {}) =>
    text({ x, y, hyperlink, hyperlinkWidth: 20, ...more });
  const boxes = (...items: TextPrimitive[]) => scenePdfLinks(scene(...items)).map(link => link.box);
  // Each box reaches from one font size above `y` to a quarter below it. The second piece sits
  // 1/128 lower, which still counts as the same line and adds just that to the height of 12.5.
  assert.deepEqual(boxes(piece(0, 50), piece(20, 50.0078125)), [
    { x: 0, y: 40, width: 40, height: 12.5078125 },
  ]);
  assert.equal(boxes(piece(0, 50), piece(20, 50.02)).length, 2);
  // A text without a link between two pieces keeps them apart, as does a differing clip.
  assert.equal(boxes(piece(0, 50), text({}), piece(20, 50)).length, 2);
  assert.equal(boxes(piece(0, 50), piece(20, 50, { clip: { x: 0, y: 0, width: 9, height: 9 } })).length, 2);
  const [turned] = boxes(piece(0, 0, { transform: { x: 100, y: 100, rotation: 90 } }));
  // Unturned, the box spans 0 to 20 across and -10 to 2.5 down; a quarter turn about the origin
  // and a shift by 100 give 97.5 to 110 and 100 to 120. Rounding hides the error of the
  // trigonometry.
  assert.deepEqual(
    Object.values(turned!).map(value => Math.round(value * 10) / 10),
    [97.5, 100, 12.5, 20],
  );
});

test('a heading’s bookmark leads to its first visible text', () => {
  const heading = (address: string, more: Partial<TextPrimitive>) =>
    text({ source: { part: 'word/document.xml', address }, ...more });
  const pages = [
    scene(heading('a', { text: ' ' }), heading('a', { y: 5 })),
    scene(heading('b', { y: 90 }), heading('a', {})),
  ];
  const search = new HeadingSearch([
    { address: 'b', text: 'B', level: 2 },
    { address: 'a', text: 'A', level: 1 },
    { address: 'hidden', text: 'H', level: 1 },
  ]);
  for (const [page, shown] of pages.entries()) search.look(shown, page);
  const found = search.bookmarks();
  // Bookmarks keep the order of the headings, not of the pages. A's blank text is passed over, its
  // top of 5 - 10 is raised to 0, and its later text on the second page is ignored; `hidden` is
  // never painted and gets none.
  assert.deepEqual(found, [
    { title: 'B', level: 2, page: 1, top: 80 },
    { title: 'A', level: 1, page: 0, top: 0 },
  ]);
  // Pages are chosen by numbers from 1, while bookmarks count from 0: B on index 1 is page 2,
  // which comes first in the choice. Its repetition adds no second bookmark, and A falls away with
  // page 1.
  assert.deepEqual(outlineOnPages(found, [2, 3, 2]), [{ title: 'B', level: 2, page: 0, top: 80 }]);
  for (const level of [0, 10]) assert.ok(!isPdfOutline([{ ...found[0], level }]));
});
