/*
 * Checks that `themeVariants` splits a theme file into files of their own, one for each look. The
 * input is made by writing a plain theme file, adding two variant folders to its parts and packing
 * it again; the second folder holds broken markup.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { writeThmxTheme } from '#pptx/stored/package/theme-file.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { openThemeArchive } from './theme-archive.ts';
import { themeVariants } from './theme-variants.ts';

const family = '{11111111-2222-3333-4444-555555555500}';
/**
 * The variant number goes into the last digits of `vid`: the family id loses its closing "00}" and
 * gets "01}" for variant 1.
 */
const theme = (color: string, variant: number) =>
  `<a:theme xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" name="Own"><a:themeElements><a:clrScheme name="C"><a:accent1><a:srgbClr val="${color}"/></a:accent1></a:clrScheme></a:themeElements><a:extLst><a:ext uri="{05A4C25C-085E-4340-85A3-A5531E510DB2}"><thm15:themeFamily xmlns:thm15="http://schemas.microsoft.com/office/thememl/2012/main" name="Own" id="${family}" vid="${family.slice(0, -3)}0${variant}}"/></a:ext></a:extLst></a:theme>`;

/** A theme file with variants, of which the second one can't be read. */
function fileWithVariants(): Uint8Array {
  const { parts: stored } = openThemeArchive(writeThmxTheme(theme('111111', 0), []));
  // A copy, so that the parts added below don't go into the opened archive's own map.
  const parts: PartMap = new Map(stored);
  const paths = [1, 2].map(number => `/themeVariants/variant${number}/theme/theme/theme1.xml`);
  const override = (path: string) =>
    `<Override PartName="${path}" ContentType="application/vnd.openxmlformats-officedocument.theme+xml"/>`;
  const types = new TextDecoder().decode(parts.get('/[Content_Types].xml'));
  // The variant folders get no relationships, so their themes can be found only through these
  // content types.
  setPartXml(
    parts,
    '/[Content_Types].xml',
    types.replace('</Types>', `${paths.map(override).join('')}</Types>`),
  );
  setPartXml(parts, paths[0]!, theme('222222', 1));
  // The tag is never closed, so opening this variant throws and it is left out of the list.
  setPartXml(parts, paths[1]!, '<a:theme');
  return writePackage(parts);
}

test('the variants of a theme file are themes of their own, and those that are broken stay away', () => {
  const found = themeVariants(fileWithVariants())!;
  assert.equal(found.family, family);
  // The main theme comes first as 0; number 2 is missing, and the others keep their numbers.
  assert.deepEqual(
    found.variants.map(({ variant, colors }) => [variant, colors.accent1]),
    [
      [0, '#111111'],
      [1, '#222222'],
    ],
  );
  // The variant's file must open by itself, with its theme markup unchanged.
  const { parts, themePath } = openThemeArchive(found.variants[1]!.file);
  assert.equal(new TextDecoder().decode(parts.get(themePath)), theme('222222', 1));
  // A file without variant folders gives undefined, not a list of one.
  assert.equal(themeVariants(writeThmxTheme(theme('111111', 0), [])), undefined);
});
