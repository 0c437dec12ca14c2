/*
 * Checks sketched lines from the bottom up: the generator's numbers, the wavering outline drawn
 * from them, and the geometry and note written into a shape's properties. Equal seeds must give
 * equal outlines, or a stored sketch couldn't be drawn again. The last test works on parsed markup
 * that is changed in place, so the order of its steps matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { dropLineSketch, lineSketch, removeLineSketch, writeLineSketch } from './line-sketch.ts';
import { mersenneTwister } from './noise.ts';
import { segmentAt, sketchGeometry, sketchOf } from './sketch-outline.ts';

test('the numbers are those of the published generator', () => {
  const draw = mersenneTwister(5489);
  assert.deepEqual([draw(), draw(), draw()], [3_499_211_612, 581_869_302, 3_890_346_734]);
  // Three numbers are drawn already, so the loop takes the 4th to the 9,999th and the next draw is
  // the 10,000th. That is far beyond the 624 that one twist of the state yields.
  for (let at = 3; at < 9_999; at++) draw();
  assert.equal(draw(), 4_123_659_995);
  assert.equal(mersenneTwister(-1)(), mersenneTwister(0xffffffff)());
});

const point = (x: number, y: number) => ({ x, y });
const line = (x: number, y: number) => ({ kind: 'line', to: point(x, y) }) as const;
const size = { cx: 1_000_000, cy: 500_000 };
const box = {
  start: point(0, 0),
  closed: true,
  segments: [line(1_000_000, 0), line(1_000_000, 500_000), line(0, 500_000)],
};

test('a sketched line stays near its outline, meets itself at corners, and is drawn so again', () => {
  // Strict equality tells -0 from 0, and a difference of 0 is negated for the x of the normal.
  assert.deepEqual(segmentAt({ kind: 'line', from: point(1, 1), to: point(1, 1) }, 0.5).normal, point(-0, 0));
  for (const style of ['curved', 'freehand', 'scribble'] as const) {
    const { stroke, fill } = sketchOf([box], size, style, 7);
    assert.deepEqual([stroke.length, fill.length], [style === 'scribble' ? 2 : 1, 1]);
    for (const { start, segments } of stroke) {
      assert.deepEqual(segments.at(-1)!.to, start, style);
      for (const { to } of segments) {
        // Negative outside the box. Scribble strays furthest, by 0.018 of a diagonal of about
        // 1,118,034: some 20,125, which is within the limit.
        const away = Math.min(to.x, to.y, size.cx - to.x, size.cy - to.y);
        assert.ok(Math.abs(away) < 25_000, `${style} strays by ${away}`);
      }
    }
    assert.deepEqual(sketchOf([box], size, style, 7).stroke, stroke);
    assert.notDeepEqual(sketchOf([box], size, style, 8).stroke, stroke);
  }
});

test('a shape gets its own outline back when its line is drawn straight again', () => {
  const before = '<p:spPr><a:prstGeom prst="ellipse"><a:avLst/></a:prstGeom><a:ln w="12700"/></p:spPr>';
  const properties = parseElement(before);
  const drawn = sketchGeometry(sketchOf([box], size, 'freehand', 7), [], size);
  writeLineSketch(properties, { style: 'freehand', seed: 7 }, drawn);
  assert.match(
    serialize(properties),
    /^<p:spPr><a:custGeom>.*<a:path [^>]*fill="none".*<a:path [^>]*stroke="0"/,
  );
  assert.equal(lineSketch(properties)?.style, 'freehand');
  // Taken before the removal, which changes this tree; the note is dropped below from a fresh copy
  // of the sketched state.
  const kept = serialize(properties);
  removeLineSketch(properties);
  assert.equal(serialize(properties).replace('></a:ln>', '/>'), before);
  const other = parseElement(kept);
  dropLineSketch(other);
  assert.match(serialize(other), /<a:custGeom>.*<a:ln w="12700"><\/a:ln>/);
});
