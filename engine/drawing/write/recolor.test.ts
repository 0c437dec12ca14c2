/*
 * Runs the writer on small pictures held as text and compares the text that comes back. The helper
 * `recolored` wraps the content in a `blip`, lets `writeRecolor` alter the parsed element in
 * place, and cuts the content out again. One test feeds each result into the next change, so
 * leftovers of an earlier preset would show; the other goes through separate cases of order,
 * removal and rounding.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { readRecolor } from '#drawing/fills/read-recolor.ts';
import { recolorPresets } from '#drawing/fills/recolor-presets.ts';
import { type RecolorChange, writeRecolor } from './recolor.ts';

const blip = (content: string) => `<a:blip r:embed="rId1">${content}</a:blip>`;
const extensions = '<a:extLst><a:ext uri="x"/></a:extLst>';

/**
 * The pattern demands that the opening tag comes back unchanged, and a mismatch throws. A `blip`
 * without content is closed in itself, captures nothing and so gives the empty string.
 */
function recolored(content: string, change: RecolorChange): string {
  const element = parseElement(blip(content));
  writeRecolor(element, change);
  return /^<a:blip r:embed="rId1"(?:\/>|>(.*)<\/a:blip>)$/s.exec(serialize(element))![1] ?? '';
}

test('each way to recolor a picture is written, told again, and takes the place of the others', () => {
  // This luminance belongs to no preset. It goes when washout has its turn, which is why only the
  // extensions are left at the end.
  let stored = `<a:lum bright="20000"/>${extensions}`;
  for (const imageRecolor of recolorPresets.keys()) {
    stored = recolored(stored, { imageRecolor });
    assert.equal(readRecolor(parseXmlText(blip(stored)), usualColors).imageRecolor, imageRecolor);
    // Writing the preset that is already there must not alter a character.
    assert.equal(recolored(stored, { imageRecolor }), stored);
  }
  assert.equal(recolored(stored, { imageRecolor: null }), extensions);
});

test('effects on a picture stand in one order and leave what isn’t named', () => {
  const luminance = '<a:lum bright="20000"/>';
  const cases: readonly (readonly [string, RecolorChange, string])[] = [
    [luminance, { imageRecolor: 'grayscale' }, `<a:grayscl/>${luminance}`],
    [luminance, { imageRecolor: 'washout' }, '<a:lum bright="70000" contrast="-70000"/>'],
    ['<a:lum bright="70000" contrast="-70000"/>', { imageRecolor: 'grayscale' }, '<a:grayscl/>'],
    [extensions, { imageOpacity: 0.5 }, `<a:alphaModFix amt="50000"/>${extensions}`],
    ['<a:alphaModFix amt="50000"/>', { imageOpacity: 1 }, ''],
    [
      `<a:duotone><a:srgbClr val="123456"/><a:srgbClr val="FEDCBA"/></a:duotone>${luminance}`,
      { imageRecolor: null },
      luminance,
    ],
    [
      '<a:biLevel thresh="50000"/>',
      { imageDuotone: { color1: '#000000', color2: '#ff0000' } },
      '<a:duotone><a:srgbClr val="000000"/><a:srgbClr val="FF0000"/></a:duotone>',
    ],
    [luminance, { imageLuminance: { brightness: 0, contrast: 0 } }, ''],
    [
      `<a:alphaModFix amt="50000"/>${luminance}`,
      { imageTransparentColor: '#ff0000' },
      `<a:alphaModFix amt="50000"/><a:clrChange><a:clrFrom><a:srgbClr val="FF0000"/></a:clrFrom><a:clrTo><a:srgbClr val="FF0000"><a:alpha val="0"/></a:srgbClr></a:clrTo></a:clrChange>${luminance}`,
    ],
  ];
  // An opacity of 0.5 is stored as 0.5 × 100,000 = 50000, while 1 changes nothing and so removes
  // the element.
  for (const [before, change, after] of cases) assert.equal(recolored(before, change), after);
});
