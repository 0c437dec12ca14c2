/*
 * Checks how CSS and HTML text is read without a browser, from single values up to the look of
 * nested elements. Declarations, colors, line heights and picture addresses are compared value by
 * value, and custom properties as rewritten markup. The last test runs the longer path: rules and
 * tree come from the same text, then styles are computed from the outside in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { colorOf, normalizeColor } from './colors.ts';
import { computeStyle, pageStyle } from './computed-style.ts';
import { boxValuesPx, dataUrlImage, parseStyle } from './declarations.ts';
import { childElements, descendantsOf, parseHtml, textOf } from './html-tree.ts';
import { parseCssRules, resolveCssVariables } from './rules.ts';
import { cssLineHeightPx } from './text-metrics.ts';

test('declarations are read as they were meant', () => {
  // The shorthand only fills gaps, so 12px stays although it says 18px; `color` has no colon and
  // is dropped.
  assert.deepEqual(parseStyle('font: italic 700 18px/1.4 Georgia, serif; FONT-SIZE: 12px; color'), {
    font: 'italic 700 18px/1.4 Georgia, serif',
    'font-size': '12px',
    'line-height': '1.4',
    'font-family': 'Georgia, serif',
    'font-style': 'italic',
    'font-weight': '700',
  });
  // Two values give left the 20 of right, until its own declaration makes it 5.
  assert.deepEqual(boxValuesPx(parseStyle('padding: 10px 20px; padding-left: 5px'), 'padding'), {
    top: 10,
    right: 20,
    bottom: 10,
    left: 5,
  });
  // Words that name no color are skipped, so `1px solid red` gets as far as `red`; addresses are
  // cut out first, or `red.png` would count.
  const colors: readonly (readonly [string, string | null])[] = [
    ['#abc', '#AABBCC'],
    ['rgba(300, 10, 0, 0.5)', '#FF0A00'],
    ['Grey', '#808080'],
    ['1px solid red', '#FF0000'],
    ['navy', '#000080'],
    ['hsl(120 100% 25%)', '#008000'],
    ['rgb(10 80 30)', '#0A501E'],
    ['oklch(62.8% 0.2577 29.23)', '#FF0000'],
    ['oklab(1 0 0)', '#FFFFFF'],
    ['url(red.png) no-repeat', null],
    ['1px solid #f00', '#FF0000'],
    ['#0f766eff', '#0F766E'],
    ['linear-gradient(90deg, #0b1f3a, #1e3a8a)', '#0B1F3A'],
  ];
  for (const [written, color] of colors) assert.equal(normalizeColor(written), color, written);
  assert.equal(colorOf('rgb(10 80 30 / 50%)'), '#0A501E|alpha=50000');
  for (const [value, height] of [
    ['1.5', 30],
    ['150%', 30],
    ['24px', 24],
    ['normal', 24],
  ] as const)
    assert.equal(cssLineHeightPx(value, 20), height, value);
  assert.equal(dataUrlImage('data:image/png;base64,iVBO RJ==')?.imageBase64, 'iVBORJ==');
  // Without `;base64` the data is text: `%3Csvg>` becomes `<svg>` and is then encoded, which gives
  // the same characters.
  assert.deepEqual(
    ['data:image/svg+xml;charset=utf-8;base64,PHN2Zz4=', 'data:image/svg+xml,%3Csvg>'].map(
      address => dataUrlImage(address)?.imageBase64,
    ),
    ['PHN2Zz4=', 'PHN2Zz4='],
  );
});

test('custom properties reach three steps, and those of an element only itself', () => {
  // `--a` needs all three passes: `var(--b)`, `var(--c)`, `#123456`. `--d` is known only within
  // the attribute that declares it, so the inner element takes its fallback.
  const html = resolveCssVariables(
    '<style>:root{--a:var(--b);--b:var(--c);--c:#123456}.x{color:var(--a)}</style><p style="--d:1px;margin:var(--d)"><b style="padding:var(--d, 2px)">',
  );
  assert.match(html, /\.x\{color:#123456\}/);
  assert.match(html, /margin:1px"><b style="padding:2px"/);
});

test('elements take their look from tags, rules and what is around them', () => {
  // The second `<p` ends the first, which makes `.big` the last child. Its color comes from the
  // heavier selector, 300 against 101; `:hover` is passed over.
  const html =
    '<style>/* .a */ .card p{color:#111111} p.big{font-size:2em} .card > .big:last-child{color:#222222} p:hover{color:#333333}</style><div class="card" style="font:bold 10px Arial"><p>one<p class="big">two &amp; <b>three</b><br>four</div>';
  const rules = parseCssRules(html);
  const card = descendantsOf(parseHtml(html)).find(({ tagName }) => tagName === 'div')!;
  // The children need this first: 2em is 20 only on the card's 10px.
  const around = computeStyle(card, pageStyle, rules);
  const looks = childElements(card).map(element => computeStyle(element, around, rules).look);
  assert.deepEqual(
    looks.map(({ color, sizePx, bold, family }) => [color, sizePx, bold, family]),
    [
      ['#111111', 10, true, 'Arial'],
      ['#222222', 20, true, 'Arial'],
    ],
  );
  assert.equal(textOf(childElements(card)[1]!), 'two & three\nfour');
});
