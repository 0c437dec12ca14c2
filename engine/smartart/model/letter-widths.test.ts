/*
 * Measures words on a canvas, regular and bold, and fails where `widthsIn` estimates less than the
 * real width; estimates that are too wide pass.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import { widthsIn } from './letter-widths.ts';

const families = [
  ['Arial', 'Liberation Sans'],
  ['Times New Roman', 'Liberation Serif'],
] as const;
/**
 * Without both fonts the canvas would measure some other one, so the whole test is skipped.
 */
const skip = !families.every(([, font]) => GlobalFonts.has(font));

test('no usual word is wider than its shape was told, or it would break in the middle', { skip }, () => {
  const canvas = createCanvas(1, 1).getContext('2d');
  for (const [family, font] of families)
    for (const word of ['Sunshine', 'Contract', 'Communication', 'Entwicklung', 'Finance', 'Management'])
      for (const isBold of [false, true]) {
        canvas.font = `${isBold ? 'bold ' : ''}100px "${font}"`;
        // Back to parts of the font size, the unit of `widthsIn`.
        const wide = canvas.measureText(word).width / 100;
        assert.ok(wide <= widthsIn(family)(word, isBold) * 1.003, `${word} in ${family}`);
      }
});
