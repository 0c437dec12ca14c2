/*
 * Checks where `openThemeArchive` finds a theme, which files it refuses, and when `isSameTheme`
 * calls two themes equal. Theme files are written from a bare theme element and a one-byte
 * picture, while `slideFile` supplies a presentation with a master.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { writeThmxTheme } from '#pptx/stored/package/theme-file.ts';
import { slideFile } from '#test-support/office-file.ts';
import { isSameTheme, openThemeArchive } from './theme-archive.ts';

const theme = '<a:theme xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" name="Own"/>';
const picture = (byte: number) => ({
  id: 'rId1',
  type: RELATIONSHIP_TYPE.image,
  extension: 'png',
  bytes: new Uint8Array([byte]),
});

test('a design is found in theme files and in presentations', () => {
  const archive = openThemeArchive(writeThmxTheme(theme, [picture(1)]));
  // A theme file written this way has no master, so only the theme's path is found.
  assert.deepEqual([archive.themePath, archive.masterPath], ['/theme/theme/theme1.xml', undefined]);
  const deck = openThemeArchive(slideFile(['']));
  assert.deepEqual(
    [deck.themePath, deck.masterPath],
    ['/ppt/theme/theme1.xml', '/ppt/slideMasters/slideMaster1.xml'],
  );
});

test('files without a theme are refused in words', () => {
  // The first file is only zeros, but its length is checked before anything is unpacked. The
  // second is a proper package whose main element isn't a theme.
  const cases: [Uint8Array, RegExp][] = [
    [new Uint8Array(33 * 1024 * 1024), /smaller than 32 MB/],
    [writeThmxTheme('<a:other/>', []), /No PowerPoint theme/],
  ];
  for (const [file, message] of cases) assert.throws(() => openThemeArchive(file), message);
});

test('themes are the same only with the same pictures', () => {
  const placed = (byte: number) => {
    const { parts, themePath: path } = openThemeArchive(writeThmxTheme(theme, [picture(byte)]));
    return { parts, path };
  };
  assert.ok(isSameTheme(placed(1), placed(1)));
  // The theme markup and the link ids agree here; the difference shows only when the comparison
  // follows the link to the picture's single byte.
  assert.ok(!isSameTheme(placed(1), placed(2)));
});
