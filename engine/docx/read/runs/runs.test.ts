/*
 * Checks how shading, theme colors, typography, underlines and borders of runs are read from their
 * XML attributes and elements. Most cases parse a small piece of XML and compare the result with
 * exact values. The theme is shared by the tests, which only pass it on. Equality is strict, so
 * comparing objects with `equal` asks for the very same object.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { readTheme } from '#docx/read/styles/theme.ts';
import { shadingColor, shadingPattern } from './shading.ts';
import { resolveThemeColor } from './theme-colors.ts';
import { openTypeFeatures, runTypography, w14Opacity } from './typography.ts';
import { runBorder, runUnderline } from './underline-and-border.ts';

/**
 * Read from nothing, so the expected theme colors below are the defaults.
 */
const theme = readTheme(undefined);
const node = (attributes: string, name = 'x') => parseXmlText(`<${name} ${attributes}/>`);

test('shading paints one color, or a hatch', () => {
  // With `pct50`, half of black over red leaves 255 / 2, rounded to 128, hence `#800000`. A fill
  // of three digits counts as none.
  const cases: [string, string | undefined][] = [
    ['val="pct50" color="auto" fill="FF0000"', '#800000'],
    ['val="solid" color="auto" fill="FF0000"', '#000000'],
    ['val="clear" fill="auto"', undefined],
    ['fill="ABCDEF"', '#abcdef'],
    ['val="nil" fill="FF0000"', undefined],
    ['val="clear" fill="fff"', undefined],
  ];
  for (const [attributes, color] of cases) assert.equal(shadingColor(node(attributes)), color, attributes);
  assert.equal(shadingPattern(node('val="pct50"')), undefined);
  assert.deepEqual(shadingPattern(node('val="thinDiagStripe" color="FF0000"')), {
    preset: 'ltUpDiag',
    foreground: '#ff0000',
    background: '#ffffff',
  });
});

test('theme colors are tinted and shaded as Word saves them', () => {
  // Slot, tint, shade, result. If both are given the tint wins, but `100` is past `FF` and is
  // passed over, so the shade applies. White shaded by `F2` gives 242 in each part.
  const cases: [string, string | undefined, string | undefined, string | undefined][] = [
    ['accent1', undefined, 'BF', '#2f5496'],
    ['accent1', '99', undefined, '#8eaadb'],
    ['accent1', '33', '80', '#d9e2f3'],
    ['accent1', '100', '80', '#1f3864'],
    ['background1', undefined, 'F2', '#f2f2f2'],
    ['nowhere', undefined, undefined, undefined],
  ];
  for (const [slot, tint, shade, color] of cases) {
    assert.equal(resolveThemeColor(slot, tint, shade, theme), color, `${slot} ${tint} ${shade}`);
  }
});

test('typography becomes font features', () => {
  assert.equal(openTypeFeatures({}), '"calt" 0');
  assert.equal(openTypeFeatures({ contextualAlternates: true }), '');
  // Of the sets only 3 is kept: 0, 21 and 2.5 are no valid numbers for one.
  assert.equal(
    openTypeFeatures({ ligatures: 'standardContextual', stylisticSets: [0, 3, 21, 2.5], numForm: 'lining' }),
    '"liga" 1, "clig" 1, "hlig" 0, "dlig" 0, "lnum" 1, "ss03" 1, "calt" 0',
  );
  const base = { stylisticSets: [4], numForm: 'oldStyle' };
  // Without typography of its own, a run gets the base object itself back.
  assert.equal(runTypography(parseXmlText('<rPr><b/></rPr>'), base), base);
  const own = runTypography(
    parseXmlText('<rPr><stylisticSets><styleSet id="1"/><styleSet id="2" val="0"/></stylisticSets></rPr>'),
    base,
  );
  // Own sets replace those of the base, so 4 is gone, while `numForm` is inherited. Set 2 is off
  // by its `val`.
  assert.deepEqual(own, { stylisticSets: [1], numForm: 'oldStyle' });
  // The value is turned round: 100000 - 75000 = 25000. What isn't a number stays as it is.
  const fill = w14Opacity(parseXmlText('<f><alpha val="75000"/><alpha val="x"/></f>'));
  assert.deepEqual(
    fill.children.map(each => each.attributes.val),
    ['25000', 'x'],
  );
});

test('underlines and borders', () => {
  assert.deepEqual(runUnderline(node('val="none" color="FF0000"'), theme), {
    underline: false,
    underlineStyle: undefined,
    underlineColor: undefined,
  });
  // The theme color wins over `auto`.
  assert.equal(
    runUnderline(node('val="wave" color="auto" themeColor="accent2"'), theme).underlineColor,
    '#ed7d31',
  );
  assert.equal(runBorder(node('val="nil"')), undefined);
  // `Auto` is matched whatever its case, and the missing size and space get defaults.
  assert.deepEqual(runBorder(node('val="single" color="Auto"')), {
    color: '#000000',
    width: 0.5,
    style: 'single',
    space: 0,
  });
});
