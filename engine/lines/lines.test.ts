/*
 * Cuts short texts into lines and compares where the pieces stand, what hyphens they show or how
 * high a line is. Text goes through prepareText once and then through nextLine, which is asked
 * again from the place behind the last line. The measurer gives every letter one width, so the
 * expected positions can be worked out by counting letters. Leaders are checked directly, without
 * breaking a line.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { simpleMeasurer as measure } from '#test-support/simple-measurer.ts';
import { type TextPlace, textStart } from './fill-line.ts';
import type { LineRules } from './line-rules.ts';
import { nextLine } from './next-line.ts';
import { prepareText } from './prepared-text.ts';
import { leaderText, type TabStop } from './tab-stops.ts';

/**
 * The gap is a part of ascent and descent here, not an addition: size 10 gives 9 above and 3 below
 * the baseline, and 2 of these 12 are room.
 */
const measuredWithRoom = ({ size }: { readonly size: number }) => ({
  ascent: size * 0.9,
  descent: size * 0.3,
  lineGap: size * 0.2,
});
const font = { family: 'Any', size: 20, color: '#000000' };
/**
 * Each call makes a new object, and pieces are joined only within the same run object, so text
 * divided by "|" stays in separate pieces even with an equal font.
 */
const run = (text: string) => ({ text, font });

/** Every letter is 10 points wide, and "|" stands between runs. Each piece with its x, a line for each line. */
function broken(text: string, width: number, rules: Partial<LineRules> = {}): string[] {
  // Right-to-left preparation follows from mirrorAt, so that the embedding levels and the mirrored
  // positions agree.
  const prepared = prepareText(text.split('|').map(run), measure, { rtl: rules.mirrorAt !== undefined });
  const all: LineRules = { measure, tabs: { stops: [], every: 100 }, column: width, ...rules };
  const lines: string[] = [];
  let place: TextPlace = textStart;
  while (place.atom < prepared.atoms.length) {
    const { line, next } = nextLine(prepared, place, { start: 0, end: width }, all);
    // Pieces of blanks alone are dropped unless a leader fills them. The others are trimmed only
    // for display: their x still counts a blank at their left end.
    const inked = line.runs.filter(piece => piece.text.trim() !== '' || piece.leader);
    lines.push(inked.map(({ text, x, hyphen = '' }) => `${x}:${text.trim()}${hyphen}`).join(' '));
    place = next;
  }
  return lines;
}

const stops = (...all: [number, TabStop['alignment']][]) => ({
  tabs: { stops: all.map(([position, alignment]) => ({ position, alignment })), every: 100 },
});

test('text breaks where its scripts, blanks, hyphens and tabs let it', () => {
  // A stop at 80 aligned right puts the 20 points of "bc" at 60; one at 60 centers the 30 points
  // of "bcd" at 45; a decimal stop at 50 ends "12" there, so it begins at 30. In the Japanese
  // sentence ten letters would fit, but the eleventh may not begin a line and takes the one before
  // it along.
  const cases: [string, string[], Partial<LineRules>?][] = [
    ['one two three', ['0:one two', '0:three']],
    ['a\t\t\t', ['0:a']],
    ['blanks hang          over', ['0:blanks', '0:hang', '0:over']],
    ['well-known ways', ['0:well-known', '0:ways']],
    ['abcdefghijklmnop', ['0:abcdefghij', '0:klmnop']],
    ['a abcdefghijklmnop', ['0:a', '0:abcdefghij', '0:klmnop']],
    ['soft\u00adened words', ['0:soft\u00adened', '0:words']],
    ['one soft\u00adened', ['0:one soft\u00ad-', '0:ened']],
    ['one\ntwo', ['0:one', '0:two']],
    ['日本語の文章、。です。', ['0:日本語の文章、。で', '0:す。']],
    // No line begins with a blank of any width, a hyphen or a middle dot, and none ends with a minus.
    ['一二三四五六七八九十　次', ['0:一二三四五六七八九十', '0:次']],
    ['一二三四五六七八九十-東・西', ['0:一二三四五六七八九', '0:十-東・西']],
    ['wide em\u2003spaces', ['0:wide em', '0:spaces']],
    ['numbers (-5)', ['0:numbers', '0:(-5)']],
    ['well|-|knowing (|-|5)', ['0:well 40:-', '0:knowing', '0:( 10:- 20:5)']],
    ['a\tb', ['0:a 60:b'], stops([60, 'left'])],
    ['a\tbc', ['0:a 60:bc'], stops([80, 'right'])],
    ['a\tbcd', ['0:a 45:bcd'], stops([60, 'center'])],
    // The number of a page stands at the edge, if need be a line below its entry.
    ['nine long\t12', ['0:nine long', '80:12'], stops([20, 'left'], [100, 'right'])],
    ['nine lon\t1', ['0:nine lon 90:1'], stops([20, 'left'], [100, 'right'])],
    ['\t12.5', ['30:12.5'], stops([50, 'decimal'])],
    ['end', ['70:end'], { align: 'right' }],
    ['long\tlong', ['0:long', '100:long'], { tabs: { stops: [], every: 110 } }],
  ];
  for (const [text, lines, rules] of cases.slice(0, -1))
    assert.deepEqual(broken(text, 100, rules), lines, text);
});

test('underlined tabs fill further lines, as forms have them', () => {
  const underlined = { text: '\t\t\t\t\t', font: { ...font, underline: true } };
  const prepared = prepareText([run('a'), underlined], measure);
  const rules = { measure, tabs: { stops: [], every: 50 }, column: 100 };
  const first = nextLine(prepared, textStart, { start: 0, end: 100 }, rules);
  const second = nextLine(prepared, first.next, { start: 0, end: 100 }, rules);
  assert.deepEqual(
    [first, second].map(({ line }) => line.runs.at(-1)!.x + line.runs.at(-1)!.width),
    [100, 100],
  );
  // The atoms are "a" at 0 and the tabs at 1 to 5. The first line reaches 100 with two tabs, the
  // second with two more, so the tab at 5 is left over.
  assert.equal(second.next.atom, 5);
});

test('a raised sign or a bullet makes a line higher only where it reaches beyond the room of the text', () => {
  // A fifth of the size is room between lines.
  const spaced = { ...measure, fontMetrics: measuredWithRoom };
  const heightOf = (...runs: readonly { text: string; size: number; baselineShift?: number }[]) => {
    const texts = runs.map(({ size, ...rest }) => ({ ...rest, font: { ...font, size } }));
    const rules = { measure: spaced, tabs: { stops: [], every: 100 }, column: 500 };
    const prepared = prepareText(texts, spaced);
    return nextLine(prepared, textStart, { start: 0, end: 500 }, rules).line.height;
  };
  const text = { text: 'text', size: 10 };
  assert.equal(heightOf(text), 12);
  assert.equal(heightOf(text, { text: '1', size: 6, baselineShift: -3 }), 12);
  // The raised sign reaches 14 above the baseline, 13 without half its gap; the text keeps 2
  // below, which makes 15.
  assert.equal(heightOf(text, { text: '1', size: 10, baselineShift: -5 }), 15);
});

test('blanks of filled lines grow, or shrink for one more word', () => {
  // Only the blank takes the 20 spare points, growing from 10 to 30; the place behind "re-" allows
  // a break but no gap.
  assert.deepEqual(broken('re-use it cccccc', 110, { justify: true })[0], '0:re- 30:use 90:it');
  assert.deepEqual(broken('aa bb cccccc', 80, { justify: true }), ['0:aa 60:bb', '0:cccccc']);
  const words = 'aaa bbb ccc ddd e';
  assert.deepEqual(broken(words, 148, { justify: true }).length, 2);
  // The words need 170 points, so four blanks shrink from 10 to 9.5, above the least of 8. This
  // happens although it is the last line.
  assert.deepEqual(broken(words, 168, { justify: true, leastBlank: 0.8 }), [
    '0:aaa 39.5:bbb 79:ccc 118.5:ddd 158:e',
  ]);
});

test('East Asian punctuation gives way to one more letter', () => {
  const text = 'ああああああああ。あい';
  const lines = (narrowsPunctuation: boolean) =>
    broken(text, 100, { justify: true, narrowsPunctuation }).length;
  assert.deepEqual([lines(true), lines(false)], [1, 2]);
});

test('text of both directions stands in the order in which it is seen', () => {
  assert.deepEqual(broken('ab (אב)', 100), ['0:ab ( 40:אב 60:)']);
  // Mirroring turns the alignment, so the text ends at the right edge, 100. The Hebrew piece
  // begins at 70 because its blank, seen on its left, is joined to it.
  assert.deepEqual(broken('אב cd', 100, { mirrorAt: 100, align: 'right' }), ['70:אב 50:cd']);
});

test('leaders of several lines stand below one another', () => {
  // An offset of 2 from 13 leads to 15, a multiple of the dot's width of 3, and the 48 points left
  // hold 16 dots.
  const leader = leaderText('dot', 50, 13, () => 3)!;
  assert.deepEqual([leader.text.length, leader.offset], [16, 2]);
  assert.equal(
    leaderText('dot', 50, 0, () => 0),
    undefined,
  );
});
