import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SceneFont } from '#types/scene.ts';
import { nodeMeasurer } from './measurer.ts';

const font = (family: string, more: Partial<SceneFont> = {}): SceneFont => ({
  family,
  size: 10,
  color: '#000000',
  ...more,
});
const near = (actual: number | undefined, expected: number) =>
  assert.ok(Math.abs(actual! - expected) < 0.01, `${actual} instead of ${expected}`);

test('families that this machine lacks are as wide as the real ones', () => {
  const { measure } = nodeMeasurer();
  const widths: [string, number][] = [
    // The widths of "Hamburg" in the real fonts, from their advances.
    ['Calibri', 37.57],
    ['Arial', 41.13],
    ['Courier New', 42.01],
  ];
  for (const [family, width] of widths) near(measure('Hamburg', font(family)), width);
  assert.notEqual(measure('Hamburg', font('Calibri', { bold: true })), measure('Hamburg', font('Calibri')));
});

test('without kerning a text is as wide as its characters', () => {
  const { measure, glyphAdvance } = nodeMeasurer();
  const plain = font('Times New Roman', { kerning: false });
  const sum = [...'AVAVA'].reduce((width, character) => width + glyphAdvance(character, plain)!, 0);
  near(measure('AVAVA', plain), sum);
  assert.ok(measure('AVAVA', font('Times New Roman')) < sum - 1);
  near(measure('AVAVA', { ...plain, letterSpacing: 2 }), sum + 10);
});

test('lines are as high as the families that a document names', () => {
  const { fontTableMetrics } = nodeMeasurer();
  const heights: [string, number][] = [
    ['Calibri', 12.207],
    ['Cambria', 11.722],
    ['Arial', 11.499],
    ['Times New Roman', 11.499],
    ['Courier New', 11.328],
  ];
  for (const [family, height] of heights) {
    const { ascent, descent } = fontTableMetrics(font(family))!;
    near(ascent + descent, height);
  }
});
