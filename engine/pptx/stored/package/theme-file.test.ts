/*
 * Writes a theme file, reads it back and follows its relationships from the package root to the
 * manager, the theme and the picture, as a program that opens it would.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { relationshipTargetByType } from '#pptx/stored/links/relationships.ts';
import { partXmlWellFormedError } from '#pptx/stored/markup/well-formed.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { writeThmxTheme } from '#pptx/stored/package/theme-file.ts';
import { themeXml } from '#test-support/office-file.ts';

test('a theme file leads from its package to the theme and its pictures', () => {
  // The capitals check that extensions are matched in any case; the second picture has one that
  // themes don't use and must not get in the way.
  const picture = { id: 'rId7', type: RELATIONSHIP_TYPE.image, extension: 'PNG', bytes: new Uint8Array(3) };
  const parts = readPackage(
    writeThmxTheme(themeXml, [picture, { ...picture, id: 'rId8', extension: 'exe' }]),
  );
  const manager = relationshipTargetByType(parts, '/', RELATIONSHIP_TYPE.officeDocument)!;
  const theme = relationshipTargetByType(parts, manager, RELATIONSHIP_TYPE.theme)!;
  assert.equal(new TextDecoder().decode(parts.get(theme)), themeXml);
  assert.equal(parts.get(relationshipTargetByType(parts, theme, RELATIONSHIP_TYPE.image)!)?.length, 3);
  const xml = [...parts].filter(([name]) => /\.(?:xml|rels)$/.test(name));
  assert.deepEqual(xml.map(([, bytes]) => partXmlWellFormedError(bytes)).filter(Boolean), []);
  // Shows that the check does report an error, so the empty list above means something.
  assert.match(partXmlWellFormedError(new TextEncoder().encode('<a>&</a>'))!, /starts no reference/);
});
