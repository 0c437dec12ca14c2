import assert from 'node:assert/strict';
import { test } from 'node:test';
import { transformAffine } from '#painting/scene/affine.ts';
import { contextOf, paragraph } from '#text/text-lines.cases.ts';
import type { SceneFont } from '#types/scene.ts';
import { resolveTextArchAngles, resolveTextCircleAngles } from './row-paths.ts';
import { warpedText } from './warped-text.ts';

const context = contextOf({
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
  for (const [up, adjustment, start, sweep] of arches) {
    assert.deepEqual(resolveTextArchAngles(up, adjustment), { start, sweep }, `${up} ${adjustment}`);
  }
  assert.deepEqual(resolveTextCircleAngles(5_400_000), { start: 90, sweep: 180 });
  assert.deepEqual(resolveTextCircleAngles(10_800_000), { start: 180, sweep: 360 });
});

const box = { x: 10, y: 20, width: 200, height: 100 };
const warped = (preset: string, text: string) =>
  warpedText({ textLines: [paragraph(text)], prstTxWarp: { preset, adjustments: {} } }, box, context)!;

test('every warp shows all letters as finite places in or around its box', () => {
  const presets =
    'Plain Stop Triangle Chevron RingInside RingOutside ArchUp ArchDown Circle Button ArchUpPour ArchDownPour CirclePour CurveUp CanDown Wave1 Wave4 Inflate DeflateTop FadeUp SlantUp CascadeDown';
  for (const name of presets.split(' ')) {
    const glyphs = warped(`text${name}`, 'Eight !!');
    assert.equal(glyphs.length, 7, name);
    for (const { transform } of glyphs) {
      const [, , , , x, y] = transformAffine(transform);
      assert.ok(x > -40 && x < 260 && y > -30 && y < 170, `${name}: ${x}, ${y}`);
    }
  }
  assert.equal(warpedText({ textLines: [paragraph('a')] }, box, context), undefined);
});

test('text between two straight lines fills its box', () => {
  const [first, second] = warped('textPlain', 'HH');
  const [a, b, c, d, x] = transformAffine(first!.transform);
  assert.deepEqual([b, c].map(Math.abs), [0, 0]);
  assert.ok(Math.abs(a * 9 - 100) < 1e-6 && Math.abs(d * 18 * 0.72 - 100) < 1e-6);
  assert.ok(Math.abs(x - 60) < 1e-6 && second!.transform!.x > 159);
});
