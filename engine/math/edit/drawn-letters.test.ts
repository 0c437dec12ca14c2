/*
 * Restyles the second half of a drawn equation, reads the look back and then makes the whole
 * upright, checking the letters' alphabets along with the written properties.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { create } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { linearText } from '#math/input/linear-text.ts';
import { readFormula } from '#math/input/new-equation.ts';
import { drawingLetters } from '#math/model/letters.ts';
import { applyMathEdit } from './apply-edit.ts';
import { changedLook, lookInEquation } from './drawn-letters.ts';

test('letters of drawn equations become bold, upright and colored, each by itself', () => {
  const options = { letters: drawingLetters() };
  const zone = create('m:oMath', {}, readFormula('a+h1', options));
  // Of `a+h1`, places 2 to 4 hold `h1`, so `a+` has to end up in a run of its own.
  const selection = { anchor: { argument: '', index: 2 }, focus: { argument: '', index: 4 } };
  applyMathEdit(zone, selection, { look: changedLook(() => ({ bold: true, color: '#ff0000' })) }, options);
  const runs = Array.from(serialize(zone).matchAll(/<m:r>(.*?)<\/m:r>/g), ([, run]) => run!);
  const letters = runs.map(run => /<m:t>(.*)<\/m:t>/.exec(run)![1]);
  // Digits have no slanted form: with the style `bi`, the `1` becomes just bold.
  assert.deepEqual(letters, ['𝑎+', '𝒉𝟏']);
  assert.match(runs[1]!, /<m:sty m:val="bi"\/>.* b="1".*<a:srgbClr val="FF0000"\/>/);
  assert.doesNotMatch(runs[0]!, /sty|srgbClr/);
  assert.deepEqual(lookInEquation(zone, selection), { bold: true, italic: true, color: '#ff0000' });
  const plain = changedLook(() => ({ bold: false, italic: false }));
  // There is no anchor here, yet the look reaches both runs: at the end neither 𝑎 nor 𝒉 is left.
  applyMathEdit(zone, { focus: { argument: '', index: 0 } }, { look: plain }, options);
  assert.equal(linearText(parseXmlText(serialize(zone))), 'a+h1');
  assert.doesNotMatch(serialize(zone), /[𝑎𝒉]/u);
});
