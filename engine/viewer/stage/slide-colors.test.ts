/*
 * Runs drawn slides through withColors and compares the colors that come out. The helper shown
 * wraps primitives in a slide of one shape, checks the background on the way and gives the colors
 * as one string; the picture test builds its slide itself, since it looks at filters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { BlackWhiteMode } from '#pptx/deck-model/black-white.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import { type SlideColors, withColors } from './slide-colors.ts';

const path = {
  kind: 'path',
  x: 0,
  y: 0,
  width: 1,
  height: 1,
  commands: [],
  fill: '#ffff00',
  stroke: '#0000ff',
} as const;
const text = {
  kind: 'text',
  x: 0,
  y: 0,
  text: '#ff0000',
  font: { family: 'A', size: 1, color: '#ffffff' },
} as const;

/**
 * Without a mode the shape has no such field at all, which withColors treats as 'auto'.
 */
function shown(
  mode: BlackWhiteMode | undefined,
  colors: SlideColors,
  primitives: readonly Primitive[],
): string {
  const shape = { ...(mode && { blackWhiteMode: mode }) } as SlideShape;
  const slide = withColors(
    { width: 1, height: 1, colors: {}, background: [path], shapes: [{ shape, primitives }] },
    colors,
  );
  // The background holds one path, which stays in color and is dropped in both other views.
  assert.equal(slide.background.length, colors === 'color' ? 1 : 0);
  const of = (each: Primitive) =>
    each.kind === 'path' ? `${each.fill} ${each.stroke}` : each.kind === 'text' ? each.font.color : '';
  return slide.shapes.flatMap(each => each.primitives.map(of)).join(' ');
}

test('without colors a shape is as it asks to be, and text on the paper is black', () => {
  const both = [path, text];
  assert.equal(shown(undefined, 'color', both), '#ffff00 #0000ff #ffffff');
  // Yellow has a luminance of 0.9278; raised to 1 / 2.2 that is about 0.967, or 246 of 255, hence
  // f6. The text stays white because the filled path counts as its ground.
  assert.equal(shown(undefined, 'gray', both), '#f6f6f6 #4d4d4d #ffffff');
  // The same white text with no filled shape beneath it would vanish on paper, so it turns black.
  assert.equal(shown(undefined, 'gray', [text]), '#000000');
  assert.equal(shown(undefined, 'blackWhite', both), '#ffffff #000000 #000000');
  // Inverted lightness: yellow's 0.967 becomes 0.033, or 9 of 255.
  assert.equal(shown('invGray', 'gray', both), '#090909 #b2b2b2 #000000');
  assert.equal(shown('black', 'blackWhite', both), '#000000 #000000 #000000');
  assert.equal(shown('hidden', 'gray', both), '');
});

test('a picture that was colored anew is gray, too, as light as its colors', () => {
  const sepia = { grayscale: true, duotone: { color1: '#000000', color2: '#ffff00' } };
  const picture = { kind: 'image', x: 0, y: 0, width: 1, height: 1, filters: sepia } as unknown as Primitive;
  const shape = {} as SlideShape;
  const slide = {
    width: 1,
    height: 1,
    colors: {},
    background: [],
    shapes: [{ shape, primitives: [picture] }],
  };
  const [drawn] = withColors(slide, 'gray').shapes[0]!.primitives;
  // Black stays as it is and yellow turns into the same gray as a yellow fill does. The pair isn't
  // plain black and white, so the duotone is kept.
  assert.deepEqual(drawn?.kind === 'image' && drawn.filters?.duotone, {
    color1: '#000000',
    color2: '#f6f6f6',
  });
});
