/*
 * Runs the small helpers of the scene directly, without painting anything: splitting text into
 * graphemes, building the CSS font text, limiting canvas sizes and moving primitives. The tests
 * share no state and can run in any order. The font patterns are anchored only at the start of the
 * CSS text, so whatever follows the checked families may change without failing them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SceneFont, TextPrimitive } from '#types/scene.ts';
import { canvasDimensions } from './canvas-size.ts';
import { fontCss } from './font-css.ts';
import { fallbackGraphemeSegments, graphemeSegments } from './graphemes.ts';
import { translatePrimitive } from './move-primitive.ts';

test('text splits into what a person sees as one character', () => {
  // Each case would fail in a splitter that goes by code points: an accent that combines with its
  // letter, four regional indicators that pair into two flags, a family held together by joiners,
  // a line break of two characters and a thumb with its skin tone.
  const cases: [string, string[]][] = [
    ['plain', ['p', 'l', 'a', 'i', 'n']],
    ['e\u0301t', ['e\u0301', 't']],
    ['🇩🇪🇫🇷', ['🇩🇪', '🇫🇷']],
    ['👨‍👩‍👧!', ['👨‍👩‍👧', '!']],
    ['a\r\nb', ['a', '\r\n', 'b']],
    ['👍🏽', ['👍🏽']],
  ];
  for (const [text, pieces] of cases) {
    // Both splitters must give the same pieces, or text would break differently depending on which
    // one is used.
    assert.deepEqual(graphemeSegments(text), pieces);
    assert.deepEqual(fallbackGraphemeSegments(text), pieces);
  }
});

test('a family name can neither end its quotes nor become two families', () => {
  const font: SceneFont = { family: 'My "Font", Bold', size: 11.5, bold: true, italic: true, color: '#000' };
  assert.match(fontCss(font), /^italic bold 11\.5px "My \\"Font\\", Bold", "Kestro /);
});

test('its own stand-in shows a family that is missing, not the next font of another script', () => {
  const font: SceneFont = {
    family: 'Calibri',
    fallbackFamilies: ['Arial', 'SimSun'],
    size: 10,
    color: '#000',
  };
  assert.match(fontCss(font), /^10px "Calibri", "Kestro Carlito", "Arial", "Kestro Arimo", "SimSun"/);
});

test('a family named with its weight shows in that face, unless the whole is a name of its own', () => {
  const css = (family: string) => fontCss({ family, size: 10, color: '#000' });
  assert.match(css('Times New Roman Bold'), /^bold 10px "Times New Roman", /);
  assert.match(css('Arial Bold Italic'), /^italic bold 10px "Arial", /);
  assert.match(css('Arial Rounded MT Bold'), /^10px "Arial Rounded MT Bold", /);
  assert.match(css('Arial Black'), /^900 10px "Arial Black", /);
});

test('a font record that changed gets a new font text', () => {
  const font = { family: 'Calibri', size: 10, color: '#000' };
  assert.match(fontCss(font), /^10px/);
  // The same object is changed between the two calls, so font text remembered by the object's
  // identity alone would still say 10px here.
  font.size = 12;
  assert.match(fontCss(font), /^12px/);
});

test('canvases stay within the memory that a picture may take', () => {
  // The two squares lie on either side of the limit: 6324 by 6324 makes 39,992,976 pixels and
  // still passes, 6325 by 6325 makes 40,005,625 and throws.
  assert.deepEqual(canvasDimensions({ width: 6324, height: 6324 }), { width: 6324, height: 6324 });
  assert.throws(() => canvasDimensions({ width: 6325, height: 6325 }), /outside render budget/);
  assert.throws(() => canvasDimensions({ width: 0, height: 10 }), /Invalid scene dimensions/);
  assert.throws(() => canvasDimensions({ width: 10, height: Number.NaN }), /Invalid scene dimensions/);
});

test('a turned primitive moves by its origin, a flat one with all that hangs on it', () => {
  const text: TextPrimitive = {
    kind: 'text',
    x: 1,
    y: 2,
    text: 'a',
    font: { family: 'Arial', size: 10, color: '#000' },
    transform: { x: 5, y: 5, rotation: 30 },
  };
  const turned = translatePrimitive(text, 10, 0);
  // Only the origin of the transform moves, from 5 to 15. The text's own x of 1 counts from that
  // origin, so moving it as well would shift the text twice.
  assert.deepEqual([turned.transform?.x, turned.kind === 'text' && turned.x], [15, 1]);

  const image = translatePrimitive(
    {
      kind: 'image',
      x: 0,
      y: 0,
      width: 10,
      height: 10,
      dataUri: '',
      tile: { x: 1, y: 1, width: 2, height: 2, flipX: false, flipY: false },
      shape: [['M', 0, 0], ['C', 1, 1, 2, 2, 3, 3], ['Z']],
      clip: { x: 0, y: 0, width: 5, height: 5 },
    },
    10,
    20,
  );
  // Only the named values are compared. Both control points of the curve have to move along with
  // its end, or the shape would be bent: 1, 1, 2, 2, 3, 3 becomes 11, 21, 12, 22, 13, 23.
  assert.partialDeepStrictEqual(image, {
    x: 10,
    tile: { x: 11, y: 21 },
    shape: [['M', 10, 20], ['C', 11, 21, 12, 22, 13, 23], ['Z']],
    clip: { x: 0 },
  });
});
