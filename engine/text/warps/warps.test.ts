/*
 * Checks bent text from the angles of its path to what is painted, marked and clicked. The first
 * test calls the angle functions directly; the others lay text out in one shared box and read the
 * result through painting, carets or selections. Painted positions include the box's corner, while
 * envelope curves are relative to it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { mapPoint, transformAffine } from '#painting/scene/affine.ts';
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import { paintLayout } from '#text/paint/paint-layout.ts';
import { selectionOutlines } from '#text/places/selections.ts';
import { caretAt, placeAt } from '#text/places/text-places.ts';
import { contextOf, paragraph } from '#text/text-lines.cases.ts';
import type { SceneFont } from '#types/scene.ts';
import { textWarpEnvelopes } from './envelopes.ts';
import { resolveTextArchAngles, resolveTextCircleAngles } from './row-paths.ts';

const context = contextOf({
  // Half the font size for each character: 'HH' at size 18 measures 18, with no real font needed.
  measure: (text: string, { size }: SceneFont) => (text.length * size) / 2,
  fontMetrics: () => undefined,
});

test('arches and circles begin where their adjustment says, and run the way that text is read', () => {
  const arches: [boolean, number, number, number][] = [
    [true, 10_800_000, 180, 180],
    [true, 5_400_000, 90, 360],
    [false, 0, 180, -180],
    [false, 10_800_000, 0, -180],
  ];
  // Adjustments count 60,000ths of a degree. An upward arch at 5,400,000 starts at 90 and would
  // end at 180 - 90 = 90, a sweep of nothing, so the full 360 is taken.
  for (const [up, adjustment, start, sweep] of arches) {
    assert.deepEqual(resolveTextArchAngles(up, adjustment), { start, sweep }, `${up} ${adjustment}`);
  }
  assert.deepEqual(resolveTextCircleAngles(5_400_000), { start: 90, sweep: 180 });
  assert.deepEqual(resolveTextCircleAngles(10_800_000), { start: 180, sweep: 360 });
});

const box = { x: 10, y: 20, width: 200, height: 100 };
const bentLayout = (preset: string, text: string) =>
  layOutTextBody({ textLines: [paragraph(text)], prstTxWarp: { preset, adjustments: {} } }, box, context);

const presets =
  'Plain Stop Triangle Chevron RingInside ArchUp ArchDown Circle Button ArchUpPour CirclePour ButtonPour CurveUp CanDown Wave1 Wave4 Inflate DeflateTop DeflateInflate FadeUp SlantUp CascadeDown'.split(
    ' ',
  );

test('letters of every form show in or around their box, and a click on the middle of one finds it', () => {
  const text = 'Eight !!';
  for (const name of presets) {
    const layout = bentLayout(`text${name}`, text);
    for (const item of paintLayout(layout, context.measure)) {
      // The matrix ends with its shift, so this checks where each item's origin lands, with 50
      // units of play around the box: 10 - 50 = -40 and 210 + 50 = 260.
      const [, , , , x, y] = transformAffine(item.transform);
      assert.ok(x > -40 && x < 260 && y > -30 && y < 170, `${name}: ${x}, ${y}`);
    }
    const carets = Array.from({ length: text.length + 1 }, (_, offset) => {
      const caret = caretAt(layout, { paragraph: 0, offset }, context.measure)!;
      return [0, 1].map(side => caret.top[side]! * 0.4 + caret.foot[side]! * 0.6);
    });
    for (let offset = 0; offset < text.length; offset++) {
      const [[x, y], [nextX, nextY]] = carets.slice(offset, offset + 2) as [
        [number, number],
        [number, number],
      ];
      // Short of half way, the point stays nearer to the caret before the letter, whose offset is
      // expected.
      const point = [x + (nextX - x) * 0.4, y + (nextY - y) * 0.4] as const;
      assert.equal(placeAt(layout, point, context.measure)?.offset, offset, `${name} at ${offset}`);
    }
  }
});

test('capitals end on the lines between which they bend', () => {
  const layout = bentLayout('textWave1', 'HH');
  const [{ top, bottom }] = textWarpEnvelopes('textWave1', {}, box.width, box.height)!;
  const capitals = 0.72 * 18;
  let farthest = 0;
  for (const item of paintLayout(layout, context.measure)) {
    if (item.kind !== 'text') continue;
    const { from, to } = item.slice ?? { from: 0, to: 1 };
    const map = transformAffine(item.transform);
    for (const [rise, curve] of [
      [capitals, top],
      [0, bottom],
    ] as const) {
      const [x, y] = mapPoint(map, item.x + ((from + to) / 2) * item.layoutWidth!, item.y - rise);
      // x must lie right of the curve's first point: at index 0 there is no earlier point to
      // interpolate from.
      const behind = curve.findIndex(point => point[0] + box.x >= x);
      const [[fromX, fromY], [toX, toY]] = [curve[behind - 1]!, curve[behind]!];
      const there = fromY + ((toY - fromY) * (x - box.x - fromX)) / (toX - fromX);
      farthest = Math.max(farthest, Math.abs(there + box.y - y));
    }
  }
  assert.ok(farthest < 0.25, `${farthest}`);
});

test('the mark of selected text follows its bend', () => {
  const layout = bentLayout('textArchUp', 'bent text');
  const [outline] = selectionOutlines(
    layout,
    { paragraph: 0, offset: 0 },
    { paragraph: 0, offset: 9 },
    context.measure,
  );
  const heights = outline!.map(([, y]) => y);
  // y grows downward, so a quarter of the way through its points the outline must have risen by
  // more than one unit.
  assert.ok(heights[Math.floor(heights.length / 4)]! < heights[0]! - 1);
});

test('bent letters show the picture that fills them, each its part', () => {
  const textPictureFill = { imageData: 'AAAA', imageContentType: 'image/png' };
  const line = paragraph('AB');
  const textLines = [{ ...line, runs: line.runs.map(run => ({ ...run, textPictureFill })) }];
  const body = { textLines, prstTxWarp: { preset: 'textArchUp', adjustments: {} } };
  const layout = layOutTextBody(body, box, { ...context, pictureUri: data => data });
  const pictures = paintLayout(layout, context.measure).filter(each => each.kind === 'image');
  assert.deepEqual(
    pictures.map(({ letters }) => letters?.text),
    ['A', 'B'],
  );
  // The distance from a picture's left edge to its letter: none for 'A', more for 'B', so one
  // picture spans both letters.
  const [first, second] = pictures.map(({ x, letters }) => Math.round(letters!.x - x));
  assert.ok(first === 0 && second! > 0);
  assert.notDeepEqual(pictures[0]!.transform, pictures[1]!.transform);
});
