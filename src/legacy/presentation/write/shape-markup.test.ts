/*
 * Checks the markup of shapes through shapesXml alone, with hand-made shapes and an empty object
 * in place of the shared services. The first test compares the list style of one title on two
 * layouts. The second builds a binary drawing, reads it with readDrawing and follows its connector
 * into the markup.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readDrawing } from '#legacy/art/shapes.ts';
import type { PptShape } from '#legacy/presentation/read/shapes.ts';
import { kindsOfLayout, layoutIndex } from './layouts.ts';
import { type DeckWriting, PagePart } from './page-part.ts';
import { shapesXml } from './shape-markup.ts';
import { TextStyles, textKind } from './text-styles.ts';

test('a plain title stays centered on a slide whose layout has another style for its titles', () => {
  const styles = new TextStyles(
    new Map([
      [textKind.title, [{ para: { align: 'ctr' }, char: {} }]],
      [textKind.centeredTitle, [{ para: { align: 'l' }, char: {} }]],
    ]),
    undefined,
  );
  const title: PptShape = {
    art: { id: 1, type: 1, flipH: false, flipV: false, properties: new Map() },
    rect: { left: 0, top: 0, right: 1, bottom: 1 },
    placeholder: 'title',
    text: { type: textKind.title, paragraphs: [] },
  };
  const writtenOn = (layout: number) =>
    shapesXml([title], new PagePart({} as DeckWriting, styles, kindsOfLayout(layout)));
  // The title layout has another kind of title, so the shape must state its centering itself; on
  // the content layout it can leave that to the master.
  assert.match(writtenOn(layoutIndex.title), /<a:lvl1pPr[^>]* algn="ctr"/);
  assert.doesNotMatch(writtenOn(layoutIndex.content), /lvl1pPr/);
});

test('a connector names the objects that it joins, also those that are written after it', () => {
  const record = (type: number, instance: number, ...body: number[]) => {
    // Header bytes, low byte first: instance 32 becomes 0 and 2, and type 0xf00a becomes 0x0a and
    // 0xf0.
    const head = [(instance << 4) & 0xff, instance >> 4, type & 0xff, type >> 8];
    return [...head, ...long(body.length), ...body];
  };
  const long = (...values: number[]) => [...new Uint8Array(Uint32Array.from(values).buffer)];
  const shape = (type: number, id: number) => record(0xf004, 0, ...record(0xf00a, type, ...long(id, 0)));
  // Joins 70 at site 3 to 71 at site 1 through connector 72.
  const rule = record(0xf012, 0, ...long(2, 70, 71, 72, 3, 1));
  const loose = record(0xf012, 0, ...long(4, 0, 0, 71, 0xffffffff, 0xffffffff));
  // Connector 72 stands before 71, its end. Numbers go out in this order, 70 as 2, 72 as 3 and 71
  // as 4, so the connector must name 4 before that shape is written.
  const group = record(0xf003, 0, ...shape(0, 69), ...shape(1, 70), ...shape(32, 72), ...shape(1, 71));
  const drawing = Uint8Array.from([...group, ...record(0xf005, 0, ...rule, ...loose)]);
  const rect = { left: 0, top: 0, right: 1, bottom: 1 };
  const shapes = readDrawing(drawing).shapes.map((art): PptShape => ({ art, rect }));
  const xml = shapesXml(shapes, new PagePart({} as DeckWriting, new TextStyles(new Map(), undefined)));
  assert.match(xml, /<a:stCxn id="2" idx="3"\/><a:endCxn id="4" idx="1"\/>/);
  assert.deepEqual(
    [...xml.matchAll(/cNvPr id="(\d+)"/g)].map(([, id]) => id),
    ['2', '3', '4'],
  );
});
