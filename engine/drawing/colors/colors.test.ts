/*
 * Checks colors along two stages: `readColor` turns XML into color text, and `resolveColorText`
 * turns that text into a paintable color with a theme. The first test runs both stages, the second
 * stops at the stored reference, and the third starts from reference text without any XML.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { resolveColorText } from './color-text.ts';
import { readColor } from './read-color.ts';

/**
 * Has no `accent6`, which the last case of the first test relies on.
 */
const theme = { dk1: '#000000', lt1: '#FFFFFF', accent1: '#4472C4', accent2: '#ED7D31' };
const read = (xml: string, context = {}) =>
  readColor(parseXmlText(`<a:solidFill>${xml}</a:solidFill>`), context);

test('colors of a file come out as they are seen', () => {
  // Tint and shade work on linear light: black at tint 50000 becomes linear 0.5, which encodes to
  // about 0.735, or `bc`, not `80`. Hues count in 60000ths of a degree, so 7200000 turns red by
  // 120 degrees to green. The unknown preset already fails in `readColor`, while `accent6` becomes
  // a reference and fails only at the theme lookup.
  const cases: [string, string | undefined][] = [
    ['<a:srgbClr val="FF8000"/>', '#ff8000'],
    // Office's own palette: "Accent 1, Lighter 60%" and "Accent 1, Darker 25%".
    ['<a:schemeClr val="accent1"><a:lumMod val="40000"/><a:lumOff val="60000"/></a:schemeClr>', '#b4c7e7'],
    ['<a:schemeClr val="accent1"><a:lumMod val="75000"/></a:schemeClr>', '#2f5597'],
    ['<a:srgbClr val="000000"><a:tint val="50000"/></a:srgbClr>', '#bcbcbc'],
    ['<a:srgbClr val="FFFFFF"><a:shade val="50000"/></a:srgbClr>', '#bcbcbc'],
    ['<a:srgbClr val="FF0000"><a:hueOff val="7200000"/></a:srgbClr>', '#00ff00'],
    ['<a:srgbClr val="FF0000"><a:comp/></a:srgbClr>', '#00ffff'],
    ['<a:srgbClr val="336699"><a:alpha val="50000"/></a:srgbClr>', 'rgba(51,102,153,0.5)'],
    ['<a:schemeClr val="accent2"><a:alpha val="50%"/></a:schemeClr>', 'rgba(237,125,49,0.5)'],
    ['<a:sysClr val="windowText"/>', '#000000'],
    ['<a:prstClr val="dkBlue"/>', '#00008b'],
    ['<a:scrgbClr r="100000" g="0" b="50000"/>', '#ff00bc'],
    ['<a:hslClr hue="7200000" sat="100000" lum="50000"/>', '#00ff00'],
    ['<a:prstClr val="nosuchcolor"/>', undefined],
    ['<a:schemeClr val="accent6"/>', undefined],
  ];
  for (const [xml, expected] of cases) assert.equal(resolveColorText(read(xml), theme), expected, xml);
});

test('a slide that swaps dark and light sees the swapped color, also through a style', () => {
  // The map must win over the built-in alias, which would make `bg1` into `lt1`.
  const colorMap = { bg1: 'dk1', tx1: 'lt1' };
  assert.equal(read('<a:schemeClr val="bg1"/>', { colorMap }), 'theme:dk1');
  // The placeholder brings its own shade, and the style's tint has to come after it, since
  // transforms apply in order.
  const placeholderColor = read('<a:schemeClr val="accent1"><a:shade val="50000"/></a:schemeClr>');
  assert.equal(
    read('<a:schemeClr val="phClr"><a:tint val="20000"/></a:schemeClr>', { placeholderColor }),
    'theme:accent1|shade=50000|tint=20000',
  );
});

test("a theme's styles come out in the colors that other programs show", () => {
  const office = { accent1: '#4F81BD', dk2: '#1F497D' };
  // Halving the linear light of `4F` in the `shade=50000` row gives `38`; halving the stored
  // number would give about `28`.
  const cases: [string, string][] = [
    ['accent1|shade=51000|satMod=130000', '#2c5d98'],
    ['accent1|shade=93000|satMod=130000', '#3c7bc7'],
    ['accent1|shade=95000|satMod=105000', '#4a7ebb'],
    ['accent1|tint=37000|satMod=300000', '#bfd5ff'],
    ['accent1|tint=20000', '#e9edf4'],
    ['accent1|shade=50000', '#385d8a'],
    // More than full: the weakest channel is gone, and the strongest goes on.
    ['dk2|shade=30000|satMod=200000', '#002463'],
  ];
  for (const [steps, color] of cases) assert.equal(resolveColorText(`theme:${steps}`, office), color, steps);
});
