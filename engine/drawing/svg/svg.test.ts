/*
 * Checks the SVG code from its smallest parsers up to whole drawings. The first tests cover
 * values, transforms and path data; the next ones read complete drawings with `readSvg`, which
 * builds on these, and compare boxes, paints and the names of what no shape can show. The last
 * ones restyle drawings and read or show the result again, so that writing and reading are held to
 * the same rules. Every test makes its own input and shares no state with the others, but a
 * failure in an early one often explains those after it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pathsBounds } from '#drawing/outlines/bounds.ts';
import { parsePathData } from './path-data.ts';
import { readSvg } from './read-svg.ts';
import { commonSvgLook, styleSvg, svgStrokeWidth } from './style-svg.ts';
import { shownSvg } from './themed-svg.ts';
import { apply, parseSvgTransform } from './transform.ts';
import { parseColor, parseDeclarations, parseStyleSheet } from './values.ts';

test('colors, declarations and selectors are read as browsers read them', () => {
  // Null stands for a value that paints nothing and undefined for one that can't be read. The
  // difference matters, as `readSvg` names only the latter as unknown.
  const cases: readonly (readonly [string, unknown])[] = [
    ['#abc', { color: '#AABBCC', alpha: 1 }],
    ['#ff000080', { color: '#FF0000', alpha: 128 / 255 }],
    ['rgb(100%, 0, 0)', { color: '#FF0000', alpha: 1 }],
    ['rgba(0 0 0 / 50%)', { color: '#000000', alpha: 0.5 }],
    ['SlateGrey', { color: '#708090', alpha: 1 }],
    ['hsl(120deg 100% 25%)', { color: '#008000', alpha: 1 }],
    ['hsla(0, 100%, 50%, 0.5)', { color: '#FF0000', alpha: 0.5 }],
    ['transparent', null],
    ['url(#g) red', { color: '#FF0000', alpha: 1 }],
    ['url(#g)', null],
    ['#abcd', undefined],
  ];
  for (const [text, expected] of cases) assert.deepEqual(parseColor(text), expected, text);
  // `!important` is cut off, a property without a value is dropped, and the value keeps its case.
  assert.deepEqual([...parseDeclarations('fill: RED !important; stroke:')], [['fill', 'RED']]);
  // Only selectors for a single element give a rule: `svg g` and `*` are left out, and braces
  // within a comment don't count.
  const rules = parseStyleSheet('.a, path#b.c, svg g, * { fill: red } /* .d {} */');
  assert.deepEqual(
    rules.map(({ tag, id, classes }) => [tag, id, ...classes]),
    [
      [undefined, undefined, 'a'],
      ['path', 'b', 'c'],
    ],
  );
});

test('transforms apply from the last to the first', () => {
  // In the second case, 1 is first doubled and then moved by 10, which gives 12; the other way
  // round it would be 22. A matrix with too few numbers changes nothing.
  const cases = [
    ['rotate(90 10 10)', { x: 20, y: 10 }, { x: 10, y: 20 }],
    ['translate(10 0) scale(2)', { x: 1, y: 0 }, { x: 12, y: 0 }],
    ['matrix(1 2 3)', { x: 5, y: 6 }, { x: 5, y: 6 }],
  ] as const;
  for (const [text, from, to] of cases) {
    const { x, y } = apply(parseSvgTransform(text), from);
    // Sine and cosine leave tiny remainders after a turn, hence the rounding.
    assert.deepEqual({ x: Math.round(x), y: Math.round(y) }, to, text);
  }
});

test('path data is read with arcs, short forms and mirrored bends', () => {
  // The second case goes on after its move with relative lines, to 10,5 and 10,10. In the third,
  // `1120` is two flags of one digit each and then 20. The last two mirror the bend before them,
  // so the curve swings as far above zero as it went below.
  const cases = [
    ['M0 0h10v10h-10z', [0, 0, 10, 10]],
    ['m5 5 5 0 0 5', [5, 5, 5, 5]],
    ['M10 20a10 10 0 1120 0', [10, 10, 20, 10]],
    ['M0 0Q5 10 10 0T20 0', [0, -5, 20, 10]],
    ['M0 0C0 10 10 10 10 0S20-10 20 0', [0, -7.5, 20, 15]],
  ] as const;
  for (const [data, expected] of cases) {
    const { x, y, cx, cy } = pathsBounds(parsePathData(data));
    assert.deepEqual(
      [x, y, cx, cy].map(value => Math.round(value * 10) / 10 + 0),
      expected,
      data,
    );
  }
});

test('graphics come with their cascade, and what no shape can show is named', () => {
  const { viewBox, graphics, unknown } =
    readSvg(`<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="x" viewBox="0 0 40 20">
    <style>.red{fill:#f00} rect{stroke:blue}</style>
    <defs><linearGradient id="g" x1="0%" y1="0%" x2="0%" y2="100%"><stop offset="0" stop-color="#fff"/><stop offset="100%" stop-color="#000"/></linearGradient><rect id="r" width="10" height="10"/></defs>
    <g opacity="0.5" transform="translate(5 0)"><use xlink:href="#r" class="red" x="1"/><circle r="3" fill="url(#g)"/></g>
    <path class="MsftOfcThm_Accent2_Fill_v2" d="M0 0H1V1Z"/><text>no</text><use href="#loop" id="loop"/></svg>`);
  assert.deepEqual(viewBox, { x: 0, y: 0, width: 40, height: 20 });
  const [square, circle, themed] = graphics;
  // The rectangle lies in `defs` and shows only through `use`. Its red comes from the class on the
  // `use`, its blue from the rule for `rect`, and the half opacity from the group around them.
  assert.deepEqual(
    [square!.fill, square!.stroke],
    [{ color: '#FF0000|alpha=50000' }, { color: '#0000FF|alpha=50000' }],
  );
  // The group moves it by 5 and the `x` of the `use` by 1.
  assert.equal(square!.paths[0]!.start.x, 6);
  assert.deepEqual([circle!.fill.gradient!.angle, circle!.fill.gradient!.stops.length], [90, 2]);
  assert.equal(themed!.fill.color, 'theme:accent2');
  // Names come in the order in which they are first met; `use` is there because the last element
  // refers to itself.
  assert.deepEqual(unknown, ['text', 'use']);
});

test('what is shown in a window has its size, and what no shape can show is named', () => {
  const symbol = '<symbol id="s" viewBox="0 0 10 10"><rect width="10" height="10"/></symbol>';
  // Each case has the contents of a drawing of 100 by 100, the boxes of its graphics and the names
  // of what is unknown. In the second, a symbol of 10 by 10 shown in 40 by 20 grows by 2, the
  // smaller factor, and is centered: 20 wide, starting at 30 instead of 20.
  const cases: readonly (readonly [string, readonly (readonly number[])[], readonly string[]])[] = [
    [symbol, [], []],
    [`${symbol}<use href="#s" x="20" y="5" width="40" height="20"/>`, [[30, 5, 20, 20]], []],
    [`${symbol}<use href="#s" width="50%" height="50%"/>`, [[0, 0, 50, 50]], []],
    [
      '<svg x="50" y="60" width="40" height="20" viewBox="0 0 4 4" preserveAspectRatio="none"><rect width="4" height="4"/></svg>',
      [[50, 60, 40, 20]],
      [],
    ],
    ['<svg width="10" height="10"><rect width="40" height="4"/></svg>', [[0, 0, 40, 4]], ['overflow']],
    ['<path d="M0 0H9" marker-end="url(#tip)"/>', [[0, 0, 9, 0]], ['marker']],
    ['<path d="M0 0H9" fill="lab(50% 40 59)"/>', [[0, 0, 9, 0]], ['lab(50% 40 59)']],
  ];
  for (const [inside, boxes, unknown] of cases) {
    const read = readSvg(`<svg viewBox="0 0 100 100">${inside}</svg>`);
    const shown = read.graphics.map(({ paths }) => {
      const { x, y, cx, cy } = pathsBounds(paths);
      return [x, y, cx, cy].map(Math.round);
    });
    assert.deepEqual([shown, read.unknown], [boxes, unknown], inside);
  }
  const dashed = '<svg><path d="M0 0H9" stroke="red" stroke-width="2" stroke-dasharray="4 2 1"/></svg>';
  assert.deepEqual(readSvg(dashed).graphics[0]!.dashes, [2, 1, 0.5, 2, 1, 0.5]);
});

test('a drawing gets another fill or outline as a whole and follows the theme, also twice', () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><style>.a{fill:red;cursor:help}.b{fill:blue}</style><g><path class="a" style="stroke-width:4;opacity:1" d="M0 0H9V9Z"/><path class="b" d="M0 0H9V9Z"/><path class="b" d="M0 0H9V9Z"/></g></svg>';
  // A point is 4/3 pixels, and 96 units shown 96 pixels wide make one unit a pixel.
  assert.equal(svgStrokeWidth(svg, 1, 96), 1.3333);
  // Two of the three paths are blue. Most have no outline, so `stroke` is missing, and the width
  // is the commonest among those without one.
  assert.deepEqual(commonSvgLook(svg), { fill: '#0000FF', strokeWidth: 1 });
  const looks = (text: string) =>
    readSvg(text).graphics.map(({ fill, stroke, strokeWidth }) => [fill.color, stroke.color, strokeWidth]);

  const outlined = styleSvg(svg, { stroke: { color: '#000000', opacity: 0.5 } });
  assert.match(outlined, /stroke="#000000" stroke-opacity="0.5"/);
  assert.deepEqual(
    looks(outlined).map(([fill]) => fill),
    ['#FF0000', '#0000FF', '#0000FF'],
  );
  // The second call names no width, so the 3 must stay. The new outline names no opacity, so the
  // half from before must go.
  const thick = styleSvg(styleSvg(outlined, { strokeWidth: 3 }), { stroke: { color: '#00FF00' } });
  assert.deepEqual(looks(thick), [
    ['#FF0000', '#00FF00', 3],
    ['#0000FF', '#00FF00', 3],
    ['#0000FF', '#00FF00', 3],
  ]);

  const once = styleSvg(thick, { fill: { color: '#4472C4', themeColor: 'accent1' } });
  const twice = styleSvg(once, { fill: { color: '#ED7D31', themeColor: 'accent2' } });
  assert.deepEqual(looks(twice), Array(3).fill(['theme:accent2', '#00FF00', 3]));
  // The class and rule of the first theme color must be gone, as must the drawing's own colors,
  // while other declarations such as the cursor stay.
  assert.doesNotMatch(twice, /Accent1|red|blue/);
  assert.match(twice, /cursor:help/);
});

test('a drawing is shown in the colors that the theme has now, and with a size', () => {
  const drawn = styleSvg(
    '<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 48"><path d="M0 0H9V9Z"/></svg>',
    { fill: { color: '#4472C4', themeColor: 'accent1' } },
  );
  const shown = shownSvg(drawn, { accent1: '#00AA00' })!;
  // The prolog is gone, and the size comes from the view box.
  assert.match(shown, /^<svg [^>]*width="96" height="48"/);
  assert.match(shown, /<path [^>]*fill="#00AA00"/);
  // The color has to change in the style sheet as well as on the path, as a rule wins over an
  // attribute.
  assert.match(shown, /_Fill_v2 \{\s*fill:#00AA00/);
  assert.doesNotMatch(shown, /4472C4/);
  assert.equal(shownSvg('no drawing', {}), undefined);
});
