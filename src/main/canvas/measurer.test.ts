/*
 * Checks the widths of the measurer used outside pages, for scripts whose letters a named typeface
 * may lack and another has to show.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from './measurer.ts';

test('East Asian letters fill a square, also where no typeface has them', () => {
  const { measure } = nodeMeasurer();
  for (const family of ['SimSun', 'ＭＳ 明朝', 'Calibri']) {
    const font = { family, size: 10, color: '#000000' };
    const latin = measure('ab', font);
    assert.equal(Math.round((measure('乔龙の', font) + Number.EPSILON) * 100) / 100, 30, family);
    // After Latin letters the square holds too: at size 10, "ab乔" is 10 wider than "ab".
    assert(Math.abs(measure('ab乔', font) - latin - 10) < 0.01, family);
  }
});

test('Arabic text is as narrow as its own typeface, also where a wider one shows it', () => {
  const { measure } = nodeMeasurer();
  const widthIn = (family: string) => measure('دليل الطالب', { family, size: 10, color: '#000000' });
  assert(widthIn('Traditional Arabic') < widthIn('Arial') && widthIn('Arial') < 45);
});
