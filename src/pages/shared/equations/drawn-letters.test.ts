/*
 * Checks that a look given to the selected letters of a drawn equation lands in its markup and can
 * be read back. One equation is edited twice in place, so the second edit starts from the bold,
 * red letters that the first one left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cloneTree } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { applyMathEdit } from '#math/edit/apply-edit.ts';
import { linearText } from '#math/input/linear-text.ts';
import { drawingLetters } from '#math/model/letters.ts';
import { newDrawnEquation, zoneOf } from './drawn-equation.ts';
import { changedLook, lookInEquation } from './drawn-letters.ts';

test('letters of drawn equations become bold, upright and colored, each by itself', () => {
  const zone = cloneTree(zoneOf(newDrawnEquation('a+h1', false)));
  const options = { letters: drawingLetters() };
  // Counted in signs, 2 to 4 of `a+h1` covers `h1`, which splits the runs into `a+` and `h1`.
  const selection = { anchor: { argument: '', index: 2 }, focus: { argument: '', index: 4 } };
  applyMathEdit(zone, selection, { look: changedLook(() => ({ bold: true, color: '#ff0000' })) }, options);
  const runs = Array.from(serialize(zone).matchAll(/<m:r>(.*?)<\/m:r>/g), ([, run]) => run!);
  const letters = runs.map(run => /<m:t>(.*)<\/m:t>/.exec(run)![1]);
  assert.deepEqual(letters, ['𝑎+', '𝒉𝟏']);
  assert.match(runs[1]!, /<m:sty m:val="bi"\/>.* b="1".*<a:srgbClr val="FF0000"\/>/);
  assert.doesNotMatch(runs[0]!, /sty|srgbClr/);
  assert.deepEqual(lookInEquation(zone, selection), { bold: true, italic: true, color: '#ff0000' });
  const plain = changedLook(() => ({ bold: false, italic: false }));
  // With no anchor nothing is selected, and the look reaches the whole equation, the untouched `a`
  // included.
  applyMathEdit(zone, { focus: { argument: '', index: 0 } }, { look: plain }, options);
  assert.equal(linearText(parseXmlText(serialize(zone))), 'a+h1');
  assert.doesNotMatch(serialize(zone), /[𝑎𝒉]/u);
});
