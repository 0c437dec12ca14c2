/*
 * Pins down what the markup builders return for small records: strings of XML, lengths in EMU,
 * paragraph records and table slots. Where many inputs share one check, a table of cases is walked
 * by a loop, so a new case is a new row. Exact strings fix a whole fragment, while patterns fix
 * only the parts that a case is about. The tests share nothing but `transform`, which they pass on
 * or spread into new records, so their order doesn't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { coordToEmu, xfrmXml } from './lengths.ts';
import { colorXml, effectListXml, fillXml, lineXml } from './paint.ts';
import { bulletXml, normalizeParagraphs, paragraphPropsXml, paragraphXml } from './paragraphs.ts';
import { runPropsXml, runXml } from './runs.ts';
import { emitPicture, geometryFragment, srcRectXml } from './shapes.ts';
import { buildGrid, tcPrXml } from './tables.ts';
import { bodyPrXml } from './text-body.ts';

/**
 * The sides differ so that the corner case shows which one counts: a radius of 100 over the
 * shorter side of 1000 gives 10000, over 4000 it would give 2500.
 */
const transform = { xEmu: 0, yEmu: 0, wEmu: 1000, hEmu: 4000 };

test('lengths are inches, texts with a unit, or shares of the slide', () => {
  // A bare number is inches, at 914400 EMU each, so 1.5 gives 1371600. The loop passes 1000 as the
  // slide's dimension, which only the percentage needs: half of it is 500.
  const lengths: readonly (readonly [number | string, number])[] = [
    [1.5, 1_371_600],
    [' 2in ', 1_828_800],
    ['10PX', 95_250],
    ['-.5cm', -180_000],
    ['72pt', 914_400],
    ['3 emu', 3],
    ['50 %', 500],
  ];
  for (const [given, emu] of lengths) assert.equal(coordToEmu(given, 1000), emu, String(given));
  assert.throws(() => coordToEmu('12.5%'), /needs a slide dimension/);
  // A point without digits behind it, an exponent, a plus sign, an unknown unit, an empty text and
  // NaN must all fail rather than become some length.
  for (const given of ['5.', '1e3', '+1in', '2 miles', '', Number.NaN])
    assert.throws(() => coordToEmu(given, 1000), /Invalid coordinate/, String(given));
});

test('records become markup that other programs read', () => {
  // The builders run while this table is being built, so one that throws fails the test before any
  // row is compared.
  const cases: readonly (readonly [string, string | RegExp])[] = [
    [
      colorXml('accent2', { transparency: 25 }),
      '<a:schemeClr val="accent2"><a:alpha val="75000"/></a:schemeClr>',
    ],
    [colorXml('Red'), '<a:srgbClr val="FF0000"/>'],
    [colorXml('#abc'), '<a:srgbClr val="AABBCC"/>'],
    [
      fillXml({ type: 'gradient', stops: [120, 20, 50].map(pos => ({ pos, color: '000000' })) }),
      /pos="20000".*pos="50000".*pos="100000".*<a:lin ang="5400000"/,
    ],
    [lineXml({}), '<a:ln algn="ctr"/>'],
    [
      lineXml({ widthPt: 2, endArrow: { type: 'triangle' } }),
      /w="25400".*<a:tailEnd type="triangle" w="med" len="med"\/>/,
    ],
    [effectListXml({}), ''],
    [effectListXml({ shadow: {} }), /<a:outerShdw blurRad="50800" dist="38100" dir="2700000".*val="40000"/],
    [xfrmXml({ ...transform, rotate: -90, wEmu: -1 }), /rot="16200000".*cx="0"/],
    [runPropsXml({}), '<a:rPr lang="en-US"/>'],
    [runPropsXml({ fontFace: 'A & B', caps: 'small' }), /cap="small".*typeface="A &amp; B"/],
    [runXml({ text: 'a < b\nc' }), /<a:t>a &lt; b<\/a:t><\/a:r><a:br>.*<a:t>c<\/a:t>/],
    [bulletXml({ type: 'number', startAt: 3 }), '<a:buAutoNum type="arabicPeriod" startAt="3"/>'],
    [paragraphPropsXml({ bullet: true, level: 1 }), /marL="571500" lvl="1" indent="-285750"/],
    [paragraphXml({ runs: [] }), '<a:p><a:pPr/><a:endParaRPr lang="en-US"/></a:p>'],
    [bodyPrXml({ inherit: true }), '<a:bodyPr/>'],
    [bodyPrXml({ margin: { left: 2 } }), /lIns="25400" tIns="45720" rIns="91440"/],
    [srcRectXml({ left: 12.5, top: 0 }), '<a:srcRect l="12500"/>'],
    [geometryFragment({ transform, geometry: 'roundRect', cornerRadiusEmu: 100 }), /fmla="val 10000"/],
    [emitPicture({ id: 2, blipRid: 'rId2', transform, circle: true, cornerRadiusEmu: 9 }), /prst="ellipse"/],
    [
      tcPrXml({ margin: 5, anchor: 'middle' }),
      '<a:tcPr marL="63500" marR="63500" marT="63500" marB="63500" anchor="ctr"/>',
    ],
  ];
  for (const [written, expected] of cases)
    if (typeof expected === 'string') assert.equal(written, expected);
    else assert.match(written, expected);
});

test('a name that there isn’t is refused with those that there are', () => {
  // The calls are wrapped in functions so that they throw inside `assert.throws` and not while the
  // table is being built.
  const attempts: readonly (readonly [() => unknown, RegExp])[] = [
    [() => colorXml('blurple'), /“blurple” is no color/],
    [() => colorXml('scheme:blurple'), /“scheme:blurple” is no color/],
    [() => lineXml({ dash: 'dashed' }), /There is no dash “dashed”, only solid, dot/],
    [() => geometryFragment({ transform, geometry: 'blob' }), /There is no shape “blob”/],
    [() => paragraphPropsXml({ align: 'middle' }), /There is no alignment “middle”, only left/],
  ];
  for (const [attempt, message] of attempts) assert.throws(attempt, message);
});

test('text comes as lines, runs or paragraphs, and what a run says itself goes first', () => {
  const style = { bold: true, align: 'right' };
  // The empty line stays as a paragraph without runs: it keeps the alignment, but there is no run
  // to carry `bold`.
  assert.deepEqual(normalizeParagraphs('a\n\nb', style), [
    { align: 'right', runs: [{ bold: true, text: 'a' }] },
    { align: 'right', runs: [] },
    { align: 'right', runs: [{ bold: true, text: 'b' }] },
  ]);
  assert.deepEqual(normalizeParagraphs([{ text: 'a', bold: false }, { text: 'b' }], style), [
    {
      align: 'right',
      runs: [
        { bold: false, text: 'a' },
        { bold: true, text: 'b' },
      ],
    },
  ]);
});

test('merged cells take their slots, and rows end with the table', () => {
  const cell = { paragraphs: [] };
  // The first cell asks for nine rows and gets the two that there are. It covers two of three
  // columns, so one more cell fits in the first row and the last is dropped. In the second row the
  // covered slots use up no cells: its first cell lands in the third column.
  const grid = buildGrid({
    colWidthsEmu: [1, 1, 1],
    rows: [
      [{ ...cell, colspan: 2, rowspan: 9 }, cell, cell],
      [cell, cell],
    ],
  });
  // Cells are reduced to whether a slot has one, so that the comparison shows only the spans and
  // merge marks.
  const plain = grid.map(row => row.map(({ cell: own, ...slot }) => ({ ...slot, own: own !== undefined })));
  assert.deepEqual(plain, [
    [{ gridSpan: 2, rowSpan: 2, own: true }, { rowSpan: 2, hMerge: 1, own: false }, { own: true }],
    [{ gridSpan: 2, vMerge: 1, own: false }, { hMerge: 1, vMerge: 1, own: false }, { own: true }],
  ]);
});
