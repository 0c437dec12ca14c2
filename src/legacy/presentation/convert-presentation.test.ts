/*
 * Builds old presentations record by record, or takes sample files, converts them, and checks what
 * comes out. Conversion runs through the same `convertOld` that decides by content what a file is.
 * The results are then read back with the program's own parser, looked up in the slide's markup,
 * or, for bullets, taken straight from the readers. The built files pin down single rules with
 * small numbers. The samples compare whole decks, and their tests are skipped where the sample
 * folder is empty.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { convertOld } from '#legacy/convert-old.ts';
import { readAddedBullets, readLevelBullets } from '#legacy/presentation/read/numbering.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import {
  atom,
  holder,
  type OldSlide,
  oldPresentationFile,
} from '#test-support/documents/old-presentation.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { joined } from '#test-support/documents/old-workbook.ts';
import { sampleFiles } from '#test-support/samples.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const blank = () => blankDocumentBytes('pptx', { languageTag: 'en-US' });
/**
 * The name matters little here, since the stream inside the file picks the converter. If that
 * stream were not found, the ending would make it a pptx in `kindOfName`, for which
 * `convertedText` has no reader, and `convertOld` would throw.
 */
const convert = (bytes: Uint8Array, name = 'Old.ppt') => convertOld({ bytes, name, blank });
/**
 * Takes one list of slides for each saving of the file. The notice is dropped, so tests about what
 * stays behind call `convert` themselves.
 */
const opened = (...savings: readonly (readonly OldSlide[])[]) =>
  parsePptx(convert(oldPresentationFile(...savings)).bytes).slides;

/**
 * Two bytes a letter. `charCodeAt(0)` keeps just the first half of a surrogate pair, so texts
 * given here must stay within 16-bit characters.
 */
const letters = (text: string) =>
  atom(0xfa0, 0, new Uint8Array(new Uint16Array([...text].map(each => each.charCodeAt(0))).buffer));
/**
 * Left, top, right, bottom, at 576 units an inch, which is eight to a point.
 */
const place = [576, 576, 2304, 1152] as const;
const textBox = (...text: readonly Uint8Array[]) => ({ type: 202, place, text });
/**
 * One string for each paragraph, with its runs joined, so that a change of look within a line
 * doesn't matter. A shape without text gives an empty list.
 */
const linesOf = ({ textLines = [] }: SlideShape) =>
  textLines.map(({ runs }) => runs.map(({ text }) => text).join(''));

test('the last saving holds, whose slides show the texts that their list keeps', () => {
  // This shape has no letters of its own: its 0xf9e atom holds 0, which points to the first text
  // that the slide's list keeps.
  const body = {
    type: 1,
    place,
    data: [atom(0xbc3, 0, long(0), 14, 0, word(0))],
    text: [atom(0xf9e, 0, long(0))],
  };
  const slides = opened(
    [{ shapes: [textBox(atom(0xf9f, 0, long(4)), letters('Draft'))] }],
    [{ shapes: [body], texts: [atom(0xf9f, 0, long(1)), letters('One\rTwo')] }, { shapes: [] }],
  );
  // One shape with two lines, as `\r` parts paragraphs, then a slide without shapes. 'Draft' from
  // the first saving must not show up.
  assert.deepEqual(
    slides.map(({ shapes }) => shapes.map(linesOf)),
    [[['One', 'Two']], []],
  );
});

test('bullets of newer programs are numbers or pictures, also those of a master’s levels', () => {
  const [picture, numbers, none] = [long(0x80_0000), long(0x300_0000), long(0)];
  // A mask opens each group and tells which fields follow, so lengths differ: 4 + 2 + 4 + 4 = 14
  // bytes for the picture, 4 + 2 + 2 + 2 + 4 + 4 = 18 for the numbers. A wrong length for the
  // first would shift the second.
  const groups = [picture, word(2), none, none, numbers, word(1), word(4), word(7), none, none].flat();
  assert.deepEqual(readAddedBullets(Uint8Array.from(groups)), [
    { picture: 2 },
    { numbers: { scheme: 'romanLcParenBoth', start: 7 } },
  ]);
  // The count of levels comes first, and a group ends after one empty mask here, not two. 0xffff
  // stands for no picture and must come out as null, not as picture 65535.
  const levels = [word(2), picture, word(3), none, picture, word(0xffff), none].flat();
  const style = { type: 0xfad, instance: 1, at: 0, data: Uint8Array.from(levels) };
  assert.deepEqual(readLevelBullets(style), [{ picture: 3 }, { picture: null }]);
});

test('a footer’s look is one of its place, too, so that those of new slides look like it', () => {
  // Looks of paragraphs come before those of letters. Both runs count 5 for the four letters of
  // 'Foot', as the mark that ends the text counts too.
  const centered = joined(
    [long(5), word(0), long(0x800), word(1)].flat(),
    [long(5), long(0x2_0000), word(14)].flat(),
  );
  const footer = {
    type: 1,
    place,
    data: [atom(0xbc3, 0, long(0), 9, 0, word(0))],
    text: [atom(0xf9f, 0, long(4)), letters('Foot'), atom(0xfa1, 0, centered)],
  };
  const { bytes } = convert(oldPresentationFile([{ shapes: [footer] }]));
  const slide = new TextDecoder().decode(new OfficePackage(bytes).bytes('ppt/slides/slide1.xml'));
  // The look must stand in the shape's list style, not just on its letters. Sizes there are
  // hundredths of a point, so 14 becomes 1400.
  assert.match(slide, /type="ftr".*<a:lstStyle><a:lvl1pPr algn="ctr"><a:defRPr sz="1400"\/>/);
});

test('the person learns that sounds and videos stay behind', () => {
  const [video, sound, link] = [0x1006, 0x100f, 0xfd7].map(type => holder(type, 0));
  // Gives the notice up to its first full stop, or undefined when there is none, which is how a
  // lone link must end.
  const missing = (...listed: readonly Uint8Array[]) =>
    /Not converted: [^.]*/.exec(convert(oldPresentationFile([{ shapes: [], listed }])).notice ?? '')?.[0];
  assert.equal(missing(link!), undefined);
  assert.equal(missing(link!, sound!), 'Not converted: 1 sound or video');
  assert.equal(missing(sound!, video!), 'Not converted: 2 sounds or videos');
});

test('new slides have room for a title and a text also where the old master has none for them', () => {
  const { bytes } = convert(oldPresentationFile([{ shapes: [] }]));
  const layout = new TextDecoder().decode(
    new OfficePackage(bytes).bytes('ppt/slideLayouts/slideLayout2.xml'),
  );
  // Pairs a placeholder with the first offset behind it. One without a place of its own would
  // swallow that of the next, so the count of two below fails then as well.
  const tops = Array.from(layout.matchAll(/<p:ph[^>]*>.*?<a:off x="\d+" y="(\d+)"/g), ([, top]) =>
    Number(top),
  );
  assert.equal(tops.length, 2);
  assert.ok(tops[0]! < tops[1]!);
});

test('letters have their looks, paragraphs their numbers, and the slide number counts', () => {
  const text = 'Bold plain\r*';
  // The text has 12 characters, 13 with its closing mark. The paragraph run spans all 13; the
  // letter runs split them into 4 for 'Bold' and 12 - 3 = 9 for the rest.
  const style = joined(
    // Both paragraphs have a bullet.
    [long(text.length + 1), word(0), long(1), word(1)].flat(),
    [long(4), long(0x2_0001), word(1), word(40)].flat(),
    [long(text.length - 3), long(0)].flat(),
  );
  const numbers = atom(0xfac, 0, long(0x300_0000), word(1), word(1), word(4), long(0), long(0));
  const version = new Uint8Array(new Uint16Array([...'___PPT9'].map(each => each.charCodeAt(0))).buffer);
  const added = holder(0x1388, 0, holder(0x138a, 0, atom(0xfba, 0, version), atom(0x138b, 0, numbers)));
  // The last atom places the slide number at character 11: 'Bold plain' fills 0 to 9, `\r` is 10,
  // and the asterisk is 11.
  const box = textBox(
    atom(0xf9f, 0, long(4)),
    letters(text),
    atom(0xfa1, 0, style),
    atom(0xfd8, 0, long(11)),
  );
  const [shape] = opened([{ shapes: [{ ...box, data: [added] }] }])[0]!.shapes;
  const [first, second] = shape!.textLines!;
  assert.deepEqual(
    first!.runs.map(({ text, bold, fontSize }) => [text, bold === true, fontSize]),
    [
      ['Bold', true, 40],
      [' plain', false, 18],
    ],
  );
  assert.equal(second!.runs[0]!.fieldType, 'slidenum');
  // Both paragraphs state 4, because this is where their list starts, not the number that a line
  // shows.
  const numbered = [first!, second!].map(line => [line.bulletNumberingFormat, line.bulletNumberingStartAt]);
  assert.deepEqual(numbered, [
    ['alphaUcPeriod', 4],
    ['alphaUcPeriod', 4],
  ]);
});

test('a group of boxes and lines is a table, with its merged cells and its borders', () => {
  const cell = (left: number, top: number, right: number, bottom: number, text: string) => ({
    type: 1,
    place: [left, top, right, bottom] as const,
    text: [atom(0xf9f, 0, long(4)), letters(text)],
  });
  // Lies on the edge between the two rows. Red is the lowest byte of a color, so 0xff is #ff0000,
  // and 25,400 EMU at 12,700 a point make a width of 2.
  const line = { type: 20, place: [0, 100, 400, 100] as const, properties: { 448: 0xff, 459: 25_400 } };
  const members = [
    cell(0, 0, 400, 100, 'Both'),
    cell(0, 100, 200, 200, 'Left'),
    cell(200, 100, 400, 200, 'Right'),
    line,
  ];
  const table = { type: 0, place, properties: { 927: 1 }, members };
  const { columnWidths, rowData } = opened([{ shapes: [table] }])[0]!.shapes[0]!.tableData!;
  // The table is as wide as `place`: 2304 - 576 = 1728 units, or 216 points, halved between two
  // equal columns.
  assert.deepEqual(columnWidths, [108, 108]);
  // The line counts as the bottom of the merged cell above it and as the top of both cells below.
  // The place that the merged cell covers stays in its row as an empty cell, so that rows keep the
  // same length.
  assert.deepEqual(
    rowData.map(({ cells }) =>
      cells.map(({ text, colspan, borderTop, borderBottom }) => [
        text,
        colspan,
        borderTop?.color,
        borderBottom?.widthPt,
      ]),
    ),
    [
      [
        ['Both', 2, undefined, 2],
        ['', 1, undefined, undefined],
      ],
      [
        ['Left', 1, '#ff0000', undefined],
        ['Right', 1, '#ff0000', undefined],
      ],
    ],
  );
});

test('handles of shapes that lie on their side, or in a group with other proportions, stand where they stood', () => {
  const turned = { type: 13, place: [0, 0, 400, 100] as const, properties: { 4: 90 * 65_536 } };
  // The group is 200 by 200; its own units count 300 by 100.
  const group = [0, 100, 300, 200] as const;
  const members = [
    { type: 8, place: group },
    { type: 1, place: group },
  ];
  const { shapes } = opened([{ shapes: [turned, { type: 0, place: group, members }] }])[0]!;
  const handles = (type: string) =>
    shapes.find(({ autoShapeType }) => autoShapeType === type)!.shapeAdjustments;
  // Turned by 90 degrees, the arrow is really 100 long and 400 across. Its head takes a quarter of
  // the length, 25, which is 25,000 of 100,000 measured by the shorter side of 100. Taking 400 as
  // the length would give 100,000.
  assert.deepEqual(handles('rightArrow'), { adj1: 50_000, adj2: 25_000 });
  // The slant is a quarter of the width: 50 of 200 on the slide gives 25,000. In the group's own
  // units it would be 75 of 100, thus 75,000.
  assert.deepEqual(handles('trapezoid'), { adj: 25_000 });
});

test('shapes come onto the slide in their old order, and texts line by line', () => {
  /** How it comes: its place among the others, whether by itself, by what, the effect and its way. */
  const animated = (order: number, flags: number, delay: number, build: number, way: readonly number[]) => [
    holder(
      0x1014,
      0,
      atom(0xff1, 0, long(0), long(flags), long(0), long(delay), word(order), word(1), build, way, long(0)),
    ),
  ];
  const text = [atom(0xf9f, 0, long(4)), letters('One\rTwo')];
  const box = { type: 202, place, text };
  const [slide] = opened([
    {
      shapes: [
        { ...box, data: animated(2, 4, 700, 1, [12, 1]) },
        { ...box, data: animated(1, 0, 0, 2, [0, 0]) },
        { ...box, data: animated(3, 0, 0, 0, [0, 0]) },
      ],
    },
  ]);
  // The second box has order 1 and comes first, split into one step for each paragraph, whose
  // range names its first and last. The first box follows as a whole, after 700 ms. The third has
  // a place in the order but no build, and must not appear.
  assert.deepEqual(
    slide!.animations?.map(({ shapeId, presetId, presetSubtype, start, delayMs, paragraphs }) => [
      shapeId,
      presetId,
      presetSubtype,
      start,
      delayMs,
      paragraphs,
    ]),
    [
      [3, 1, 0, 'onClick', 0, [0, 0]],
      [3, 1, 0, 'onClick', 0, [1, 1]],
      [2, 2, 1, 'afterPrevious', 700, undefined],
    ],
  );
});

test('old presentations say what their twins in today’s format say', t => {
  const [old, today] = ['ppt', 'pptx'].map(kind => sampleFiles(kind)[0]).map(file => file && dirname(file));
  if (!old || !today) return t.skip('There are no samples');
  /** New files keep the slide's number as they showed it last. */
  const isNumber = (line: string) => /^(?:\d+|‹#›)$/.test(line);
  // Blank lines and lone numbers are left out on both sides, so a difference in a line of mere
  // digits goes unnoticed here.
  const texts = (bytes: Uint8Array) =>
    parsePptx(bytes).slides.map(({ shapes }) =>
      shapes.flatMap(linesOf).filter(line => line.trim() && !isNumber(line)),
    );
  for (const name of ['SampleShow', 'alterman_security']) {
    const made = convert(readFileSync(join(old, `${name}.ppt`))).bytes;
    assert.deepEqual(texts(made), texts(readFileSync(join(today, `${name}.pptx`))));
  }
});

test('footers that an old master draws follow it when it changes', t => {
  const [sample] = sampleFiles('ppt');
  if (!sample) return t.skip('There are no samples');
  const made = PptxBuilder.fromBuffer(convert(readFileSync(join(dirname(sample), '37625.ppt'))).bytes);
  const footerOf = ({ shapes }: { readonly shapes: readonly SlideShape[] }) =>
    shapes.find(({ placeholderType }) => placeholderType === 'FOOTER')!;
  const [master] = parsePptx(made.parts).masters;
  const target = { kind: 'master', partPath: master!.id } as const;
  const shapeId = String(footerOf(master!).id);
  runBatch(made, [{ type: 'text.format', slideIndex: 0, target, shapeId, size: 30, color: '#ff0000' }]);
  // Parsed anew from the changed parts. The slide's footer takes on size and color just when it
  // has none of its own that would hide the master's.
  const [run] = footerOf(parsePptx(made.parts).slides[1]!).textLines![0]!.runs;
  assert.deepEqual([run!.text, run!.fontSize, run!.color], ['Transport CDM Workshop', 30, '#ff0000']);
});

test('a worksheet on an old slide opens as a workbook of today', t => {
  const [sample] = sampleFiles('ppt');
  if (!sample) return t.skip('There are no samples');
  const made = new OfficePackage(
    convert(readFileSync(join(dirname(sample), 'testPPT_oleWorkbook.ppt'))).bytes,
  );
  // The sheet goes through `convertOld` once more by way of `converted`. If that gave nothing,
  // there would be no new workbook for `parseXlsx` to open.
  const sheet = made.related('ppt/slides/slide2.xml', 'package');
  assert.ok(sheet);
  assert.ok(parseXlsx(made.bytes(sheet)).sheets[0]!.cells.at(1, 1));
});
