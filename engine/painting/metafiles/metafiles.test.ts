/*
 * Builds small metafiles byte by byte, has them converted and compares the SVG that comes back
 * with exact strings or patterns. `words` and `longs` write numbers, `wmfRecord` and `emfRecord`
 * frame them as records, and `wmf` and `emf` put a header before the records and an end behind
 * them. `drawn` then strips the root element, so that the cases see just what the records drew.
 * Records act in the order given, on state that earlier ones have set, and sizes and offsets are
 * counted by hand: a field added to a record shifts the offsets behind it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { gzipSync, unzlibSync } from 'fflate';
import { metafileSvg } from './convert.ts';
import { pdfPageSvg } from './embedded-pdf/page-svg.ts';
import { isWmf, wmfToSvg } from './wmf.ts';

/**
 * Low byte first. Masking after the shift lets negative numbers through as two's complement, and
 * drops what lies above 16 bits.
 */
const words = (...values: number[]) => values.flatMap(value => [value & 255, (value >> 8) & 255]);
/**
 * The low half comes first: 0x10000 becomes the bytes 0, 0, 1, 0.
 */
const longs = (...values: number[]) => values.flatMap(value => [...words(value), ...words(value >> 16)]);

/**
 * The size counts words, not bytes: two for itself, one for the action, then the parameters. These
 * stand last first, so a rectangle is given as bottom, right, top, left, and a point as y before
 * x.
 */
const wmfRecord = (action: number, ...parameters: number[]) => [
  ...longs(3 + parameters.length),
  ...words(action, ...parameters),
];
/** A window of 100 by 50, then the records. */
const wmf = (...records: number[][]) =>
  Uint8Array.from([
    ...words(1, 9, 0x0300, 0, 0, 0, 0, 0, 0),
    ...wmfRecord(0x020c, 50, 100),
    ...records.flat(),
    ...wmfRecord(0),
  ]);

/**
 * Here the size counts bytes, with the eight of type and size included. The content is bytes
 * already, so numbers have to go through `longs` or `words` first.
 */
const emfRecord = (type: number, ...content: number[]) => [...longs(type, 8 + content.length), ...content];
/** A picture of 100 by 50 pixels on a device of 100 pixels a centimeter. */
function emf(...records: number[][]): Uint8Array {
  // The frame of 1000 by 500 is in hundredths of a millimeter, thus 10 by 5 mm. The device has
  // 1000 pixels on 100 mm, which makes 100 by 50 pixels of it. The sizes and counts in between
  // stay zero.
  const header = longs(
    0,
    0,
    100,
    50,
    0,
    0,
    1000,
    500,
    0x464d4520,
    0x10000,
    0,
    0,
    0,
    0,
    0,
    0,
    1000,
    1000,
    100,
    100,
  );
  // The last record repeats its own size at its end: 8 bytes of head and three longs are 20.
  return Uint8Array.from([
    ...emfRecord(1, ...header),
    ...records.flat(),
    ...emfRecord(14, ...longs(0, 0, 20)),
  ]);
}

/** The elements behind the root's start. */
const drawn = (bytes: Uint8Array): string | undefined =>
  metafileSvg(bytes)?.replace(/^<svg [^>]*>|<\/svg>$/g, '');

test('a metafile is told by its first bytes', () => {
  assert.ok(isWmf(wmf()));
  // The header takes 18 bytes, so one less is too short to tell.
  assert.ok(!isWmf(wmf().subarray(0, 17)));
  assert.ok(!isWmf(Uint8Array.from(words(1, 9, 0x0200, 0, 0, 0, 0, 0, 0))));
  assert.equal(metafileSvg(new Uint8Array(200)), undefined);
});

test('a metafile that is compressed by itself shows the same, and claims no room that it has no use for', () => {
  const picture = wmf(wmfRecord(0x041b, 40, 30, 20, 10));
  const compressed = gzipSync(picture);
  assert.ok(metafileSvg(picture));
  assert.equal(metafileSvg(compressed), metafileSvg(picture));
  // The last four bytes of gzip data state the unpacked length. Claiming nearly 4 GB there has to
  // end in no picture rather than in a buffer of that size.
  new DataView(compressed.buffer).setUint32(compressed.length - 4, 0xffff_ffff, true);
  assert.equal(metafileSvg(compressed), undefined);
});

// Objects get their numbers in the order of their creation, from 0: the pen is 0 and the brush 1.
test('shapes of an old metafile take the selected pen and brush, and later windows are stretched over the first', () => {
  const pen = wmfRecord(0x02fa, 2, 4, 0, 0x00ff, 0);
  const brush = wmfRecord(0x02fc, 0, 0x0000, 0x0000, 0);
  const svg = drawn(
    wmf(
      pen,
      brush,
      wmfRecord(0x012d, 0),
      wmfRecord(0x012d, 1),
      wmfRecord(0x041b, 20, 30, 10, 10),
      wmfRecord(0x020c, 100, 200),
      wmfRecord(0x0214, 0, 0),
      wmfRecord(0x0213, 100, 200),
    ),
  );
  // The first window of 100 by 50 fixes the size of the picture. The later one of 200 by 100 is
  // squeezed into it at half the scale, so the line to 200,100 ends at 100,50, the pen of 4 is 2
  // wide, and dashes of three widths shrink from 12 to 6.
  assert.equal(
    svg,
    '<path d="M10,10 L30,10 30,20 10,20 Z" fill="#000000" fill-rule="evenodd" stroke="#ff0000" stroke-width="4" stroke-dasharray="12 12" stroke-linejoin="round"/>' +
      '<path d="M0,0 L100,50" fill="none" stroke="#ff0000" stroke-width="2" stroke-dasharray="6 6" stroke-linejoin="round"/>',
  );
});

test('a part of an old metafile may be drawn into a view that is a part of the picture', () => {
  const line = [wmfRecord(0x0214, 0, 0), wmfRecord(0x0213, 10, 10)];
  const path = (...records: number[][]) => /d="([^"]+)"/.exec(drawn(wmf(...records, ...line))!)?.[1];
  const window = wmfRecord(0x020c, 10, 10);
  // The view shrinks to 1/4 of its width and 1/2 of its height, 25 by 25, and a window of 10 by 10
  // fills it.
  assert.equal(path(wmfRecord(0x0412, 2, 1, 4, 1), window), 'M0,0 L25,25');
  // The first view, 200 by 100, stands for the whole picture, so its units count half. The second
  // starts at 100,50, which is 50,25, and its 100 by 50 cover 50 by 25.
  const device = [wmfRecord(0x020e, 100, 200), wmfRecord(0x020d, 50, 100), wmfRecord(0x020e, 50, 100)];
  assert.equal(path(...device, window), 'M50,25 L100,50');
});

/** Two pixels side by side: the first in the given color, the second white. */
const dib = (color: number) => [
  ...longs(40, 2, 1),
  ...words(1, 24),
  ...longs(0, 0, 0, 0, 0, 0),
  color,
  color,
  color,
  255,
  255,
  255,
  0,
  0,
];
/**
 * The place is given as height 10, width 20, then y and x. Content is in bytes but the size in
 * words, hence the halving; the bitmap's row is padded to 8 bytes, which keeps it even.
 */
const blit = (operation: number, color: number) => {
  const bitmap = dib(color);
  const content = [...longs(operation), ...words(1, 2, 0, 0, 10, 20, 5, 5), ...bitmap];
  return [...longs(3 + content.length / 2), ...words(0x0b41), ...content];
};

test('a picture with holes is drawn through its mask, and a copy as it is', () => {
  const images = (svg: string | undefined) => svg?.match(/<image /g)?.length;
  const masked = drawn(wmf(blit(0x008800c6, 0), blit(0x00660046, 128)));
  assert.equal(images(masked), 1);
  assert.match(masked!, /x="5" y="5" width="20" height="10"/);
  assert.equal(images(drawn(wmf(blit(0x00cc0020, 9), blit(0x00cc0020, 9)))), 2);
  // `undefined` means that there is no SVG at all, whereas an empty string is a root without
  // elements.
  assert.equal(drawn(wmf(blit(0x00000042, 9))), undefined);
  // An empty picture is one, too.
  assert.equal(drawn(wmf(wmfRecord(0x0626, 15, 0))), '');
});

/** `StretchDIBits` of two pixels, through a raster operation. */
const stretched = (operation: number, color: number) =>
  emfRecord(81, ...longs(0, 0, 0, 0, 5, 5, 0, 0, 2, 1, 80, 40, 120, 8, 0, operation, 20, 10), ...dib(color));

test('pictures of an enhanced metafile go through their masks in either order', () => {
  const [and, or, copy] = [0x008800c6, 0x00ee0086, 0x00cc0020];
  const images = (...records: number[][]) => drawn(emf(...records))?.match(/<image /g)?.length;
  assert.equal(images(stretched(and, 0), stretched(or, 128)), 1);
  // The mask whitens the place first, and the picture darkens it.
  const light = drawn(emf(stretched(or, 255), stretched(and, 200)))!;
  // Takes the PNG of the last image out of its data URI. A chunk's length stands in the four bytes
  // before its name, so it lies 8 before the start of its data.
  const last = Buffer.from(light.slice(light.lastIndexOf('base64,') + 7).split('"')[0]!, 'base64');
  const start = last.indexOf('IDAT') + 4;
  const pixels = unzlibSync(last.subarray(start, start + last.readUInt32BE(start - 8)));
  // A zero for the row's filter, then four bytes a pixel: gray 200 that is opaque, and white that
  // is wholly transparent.
  assert.deepEqual([...pixels], [0, 200, 200, 200, 255, 255, 255, 255, 0]);
  assert.equal(images(stretched(copy, 0), stretched(0x42, 0)), 2);
});

test('hatched and patterned brushes fill with tiles, as large on a printer’s picture as on the screen’s', () => {
  const box = emfRecord(43, ...longs(0, 0, 50, 50));
  const hatched = emfRecord(39, ...longs(1, 2, 0x0000ff, 4));
  // Offsets count from the record's start: 8 bytes of head and six longs put the bitmap's header
  // at 32, and its 40 bytes put the pixels at 72.
  const patterned = emfRecord(94, ...longs(2, 0, 32, 40, 72, 8), ...dib(7));
  const select = (index: number) => emfRecord(37, ...longs(index));
  const svg = drawn(emf(hatched, select(1), box, box, patterned, select(2), box))!;
  // 254 dots an inch are 2.6 to a pixel.
  assert.match(
    svg,
    /^<pattern id="t1" width="21.1667" height="21.1667"[^>]*><g [^>]*><path d="M0 4H8M4 0V8"/,
  );
  // Two boxes with the same brush share one tile, as tiles are known by their markup.
  assert.deepEqual(svg.match(/ fill="url[^"]*"/g), [
    ' fill="url(#t1)"',
    ' fill="url(#t1)"',
    ' fill="url(#t2)"',
  ]);
  // The bitmap is 2 by 1 pixels, at 2.6458 units each; the hatch above has 8 by 8.
  assert.match(svg, /<pattern id="t2" width="5.2917" height="2.6458"[^>]*><image /);
});

test('a region replaces the clip, and a box can be left out of it', () => {
  // A head of 32 bytes, with one box of 16 behind it: 48 in all, as the record says.
  const region = [32, 1, 1, 16, 0, 0, 0, 0, 10, 10, 90, 40];
  const svg = drawn(
    emf(
      emfRecord(30, ...longs(0, 0, 5, 5)),
      emfRecord(75, ...longs(48, 5, ...region)),
      emfRecord(29, ...longs(20, 20, 30, 30)),
      emfRecord(43, ...longs(0, 0, 50, 50)),
      emfRecord(75, ...longs(0, 5)),
      emfRecord(44, ...longs(0, 0, 40, 40, 20, 10)),
    ),
  )!;
  // No `clip-path` on it: the region doesn't lie within the first clip but takes its place.
  assert.match(svg, /<clipPath id="c2"><path d="M10,10 H90 V40 H10 Z"\/>/);
  assert.match(
    svg,
    /<clipPath id="c3" clip-path="url\(#c2\)"><path d="[^"]*M20,20 [^"]*" clip-rule="evenodd"\/>/,
  );
  assert.equal(svg.match(/<path [^>]*clip-path="url\(#c3\)"/g)?.length, 1);
  // The empty region has ended the clip, so nothing follows the stroke. Corners 20 wide round off
  // 10 on either side, from 10 to 30.
  assert.match(svg, /<path d="M10,0 L30,0 C[^"]*"[^>]*stroke-linejoin="round"\/>$/);
});

test('an enhanced metafile maps its window, keeps paths together and restores what it saved', () => {
  const point = (type: number, x: number, y: number) => emfRecord(type, ...longs(x, y));
  const svg = drawn(
    emf(
      emfRecord(17, ...longs(8)),
      point(9, 1000, 500),
      point(11, 100, 50),
      emfRecord(33),
      emfRecord(38, ...longs(1, 0, 20, 0, 0x0000ff)),
      emfRecord(37, ...longs(1)),
      emfRecord(59),
      point(27, 0, 0),
      point(54, 1000, 0),
      emfRecord(89, ...longs(0, 0, 0, 0, 1), ...words(1000, 500)),
      emfRecord(61),
      emfRecord(60),
      emfRecord(64, ...longs(0, 0, 0, 0)),
      emfRecord(34, ...longs(-1)),
      point(54, 0, 0),
    ),
  );
  // Ten units of the window make one of the picture, so the pen of 20 is 2 wide. Lines between the
  // path's start and end come out as one figure. Restoring brings back the first pen and also the
  // current point, or the last line would start at 100,50.
  assert.equal(
    svg,
    '<path d="M0,0 L100,0 L100,50 Z" fill="none" stroke="#ff0000" stroke-width="2" stroke-linejoin="round"/>' +
      '<path d="M0,0 L0,0" fill="none" stroke="#000000" stroke-width="1.3229" stroke-linejoin="round"/>',
  );
});

test('text can’t become markup, and records that lie about their size are passed over', () => {
  const text = '<a&\u0001"';
  // 8 bytes of head and 17 longs come before the characters.
  const offset = 76;
  const record = emfRecord(
    84,
    ...longs(0, 0, 0, 0, 1, 0, 0, 10, 20, text.length, offset, 0, 0, 0, 0, 0, 0),
    ...words(...Array.from(text, unit => unit.charCodeAt(0))),
  );
  // Claims a billion points and holds none. That the text is the first element shows that neither
  // this record nor the cut-off picture behind it drew or stopped anything.
  const broken = emfRecord(3, ...longs(0, 0, 0, 0, 1_000_000_000));
  const svg = drawn(emf(broken, emfRecord(81, ...longs(0)), record))!;
  assert.match(svg, /^<text x="10"/);
  assert.match(svg, />&lt;a&amp; &quot;<\/text>$/);
});

test('the clip of text that runs upwards, as beside the axis of a chart, isn’t turned with it', () => {
  // 900 tenths of a degree counterclockwise, which SVG writes as -90. The zeros fill the font's
  // remaining fields.
  const font = emfRecord(82, ...longs(1, -10, 0, 900, 900, 400), ...Array.from({ length: 72 }, () => 0));
  const record = emfRecord(
    84,
    ...longs(0, 0, 0, 0, 1, 0, 0, 10, 40, 1, 76, 0, 0, 0, 0, 0, 0),
    ...words(65, 0),
  );
  const svg = drawn(emf(emfRecord(30, ...longs(5, 5, 25, 45)), font, emfRecord(37, ...longs(1)), record))!;
  assert.match(
    svg,
    /<g clip-path="url\(#c1\)"><text [^>]*transform="rotate\(-90 10 40\)"[^>]*>A<\/text><\/g>$/,
  );
});

test('signs of symbol fonts, as in older equations, are written as what they show', () => {
  // Two letters share a word, the first in its low byte.
  const name = [
    ...words(...[0, 2, 4].map(at => 'Symbol'.charCodeAt(at) | ('Symbol'.charCodeAt(at + 1) << 8))),
  ];
  const font = [...longs(3 + 9 + 4), ...words(0x02fb, 20, 0, 0, 0, 400, 0, 0x0200, 0, 0), ...name, 0, 0];
  // The word 0xb3e5 is the bytes e5 and b3, in this order, which the font shows as ∑ and ≥.
  const svg = drawn(wmf(font, wmfRecord(0x012d, 0), wmfRecord(0x0521, 2, 0xb3e5, 10, 10)));
  assert.match(svg!, />∑≥<\/text>$/);
});

test('text without an encoding of its own has that of its font', () => {
  const name = [...Buffer.from('SimSun')];
  // The high byte of 0x0100 is charset 1, which names no encoding, so the font's name decides:
  // SimSun leads to code page 936, where ce c4 and ce c5 are the two characters.
  const font = [...longs(3 + 9 + 4), ...words(0x02fb, 20, 0, 0, 0, 400, 0, 0x0100, 0, 0), ...name, 0, 0];
  const svg = drawn(wmf(font, wmfRecord(0x012d, 0), wmfRecord(0x0521, 4, 0xc4ce, 0xc5ce, 10, 10)));
  assert.match(svg!, />文闻<\/text>$/);
});

test('a metafile that sets no window shows all that it draws', () => {
  // Put together by hand, since `wmf` would set a window. The box from 10,20 to 50,60 then becomes
  // the view.
  const bytes = Uint8Array.from([
    ...words(1, 9, 0x0300, 0, 0, 0, 0, 0, 0),
    ...wmfRecord(0x041b, 60, 50, 20, 10),
    ...wmfRecord(0),
  ]);
  assert.match(wmfToSvg(bytes)!, /viewBox="10 20 40 40"/);
});

/** A metafile that shows a box by itself, and has this PDF beside it. */
function emfWithPdf(content: string, more = ''): Uint8Array {
  // There is no table of objects, so they have to be found by their own marks. Spaces fill the
  // length up to a multiple of four.
  const pdf = `%PDF-1.4\n1 0 obj <</Type /Page /MediaBox [0 0 100 50] /Contents 2 0 R ${more}>> endobj\n2 0 obj <</Length ${content.length}>> stream\n${content}\nendstream endobj\n`;
  const bytes = Array.from(pdf.padEnd(Math.ceil(pdf.length / 4) * 4), sign => sign.charCodeAt(0));
  // Offsets count from behind the comment's first long: seven longs there and eight here make 60.
  const formats = longs(0x45505346, 1, 4, 60, 0x50444620, 1, bytes.length, 60);
  const comment = longs(60 + bytes.length, 0x43494447, 0x40000004, 0, 0, 100, 50, 2);
  // Too long for a call with each byte by itself.
  const beside = [comment, formats, bytes].flat();
  return emf([longs(70, 8 + beside.length), beside].flat(), emfRecord(43, ...longs(10, 10, 30, 30)));
}

test('a metafile that has its drawing as a PDF, too, shows that, unless it can’t be drawn', () => {
  // PDF counts upwards from the bottom of its page, 50 high. In the first case, doubled and moved
  // by 10, the box spans 10 to 30 across and 0 to 10 up, which is 50 to 40 in the SVG.
  const cases: readonly (readonly [string, RegExp])[] = [
    ['q 1 0 0 rg 2 0 0 2 10 0 cm 0 0 10 5 re f Q', /<path d="M10 50L30 50L30 40L10 40Z" fill="#ff0000"\/>/],
    [
      '0 0 10 5 re W n 0.5 g 0 0 5 5 re B*',
      /<g clip-path="url\(#pc1\)"><path [^>]*fill="#808080" fill-rule="evenodd" stroke="#000000"/,
    ],
    ['2 0 0 2 0 0 cm 0 0 m 5 5 l S', /stroke-width="2"/],
  ];
  for (const [content, expected] of cases) assert.match(metafileSvg(emfWithPdf(content))!, expected);
  // Patterns, text and shadings lead back to the metafile's own box.
  for (const content of ['/Pattern cs /P1 scn 0 0 9 9 re f', 'BT /F1 9 Tf (a) Tj ET', '/Sh1 sh'])
    assert.match(metafileSvg(emfWithPdf(content))!, /<svg .*(?:rect|path)/, content);
  // An empty page of the PDF's size would mean that the shading was dropped silently.
  assert.doesNotMatch(
    metafileSvg(emfWithPdf('/Sh1 sh'))!,
    /viewBox="0 0 100 50" preserveAspectRatio="none"><\/svg>/,
  );
  // A row of digits is gone through once, however long it is: this would else take an hour.
  assert.equal(pdfPageSvg(new Uint8Array(2_000_000).fill(0x31)), undefined);
});
