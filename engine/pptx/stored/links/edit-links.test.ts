/*
 * Checks the text edits of content types and relationships on small packages held in memory. The
 * editing functions change the part map in place, so the steps within a test build on each other
 * and their order matters. Results are mostly read back through the parsers, so the assertions
 * compare order and values rather than exact markup.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseContentTypes } from '#pptx/stored/links/content-types.ts';
import {
  copyContentTypeOverride,
  ensureContentTypeDefault,
  ensureContentTypeOverride,
  removeContentTypeDefaultLeftUnused,
  removeContentTypeOverride,
} from '#pptx/stored/links/edit-content-types.ts';
import {
  addRelationship,
  insertRelationshipXml,
  nextRelatedPartPath,
  patchRelationshipTargets,
} from '#pptx/stored/links/edit-relationships.ts';
import { inheritedShapeSourcePart, parseRelationships } from '#pptx/stored/links/relationships.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';

const types = '/[Content_Types].xml';
const encode = (text: string) => new TextEncoder().encode(text);
/**
 * The other parts are empty because only their names count when a default is checked for use.
 */
const withTypes = (content: string, ...others: string[]): PartMap =>
  new Map([
    [
      types,
      encode(
        `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">${content}</Types>`,
      ),
    ],
    ...others.map((name): [string, Uint8Array] => [name, encode('')]),
  ]);
/**
 * Defaults come before overrides here wherever they stand in the text, so this shows order only
 * within each kind.
 */
const listed = (parts: PartMap) => {
  const { defaults, overrides } = parseContentTypes(getPartXml(parts, types)!);
  return [...defaults.map(each => each.extension), ...overrides.map(each => each.partName)].join(' ');
};

test('content types are read however they are written', () => {
  const parts = withTypes(
    `<Default ContentType='a/b' Extension='PNG'></Default><Override ContentType="c" PartName="/x.png"/>`,
  );
  assert.equal(listed(parts), 'png /x.png');
  // The stored `PNG` is read as `png`, so the default counts as present and nothing is added.
  ensureContentTypeDefault(parts, 'png', 'image/png');
  assert.equal(listed(parts), 'png /x.png');
});

test('content types come and go in their place', () => {
  const parts = withTypes(
    '<Default Extension="jpeg" ContentType="j"/><Default Extension="rels" ContentType="r"/><Override PartName="/ppt/a.xml" ContentType="a"/><Override PartName="/docProps/core.xml" ContentType="c"/>',
    '/a.wmf',
    '/b.WMF',
  );
  // Goes before the first default with a greater key: `png` sorts after `jpeg` and before `rels`.
  ensureContentTypeDefault(parts, 'PNG', 'image/png');
  ensureContentTypeOverride(parts, '/ppt/c.xml', 'c', 'beforeDocProps');
  // The last override that begins with `/ppt/a` is `a.xml`, so `b.xml` lands between it and
  // `c.xml`.
  ensureContentTypeOverride(parts, '/ppt/b.xml', 'b', { after: '/ppt/a' });
  // A copy takes the default placement, which is the very end, even after the document properties.
  copyContentTypeOverride(parts, '/ppt/a.xml', '/ppt/a2.xml');
  assert.equal(
    listed(parts),
    'jpeg png rels /ppt/a.xml /ppt/b.xml /ppt/c.xml /docProps/core.xml /ppt/a2.xml',
  );
  removeContentTypeOverride(parts, '/ppt/a.xml');
  ensureContentTypeDefault(parts, 'wmf', 'w');
  // `/b.WMF` still relies on the default, since names are compared without regard to case. Only
  // when it is gone too does `wmf` disappear.
  parts.delete('/a.wmf');
  removeContentTypeDefaultLeftUnused(parts, '/a.wmf');
  assert.match(listed(parts), /wmf/);
  parts.delete('/b.WMF');
  removeContentTypeDefaultLeftUnused(parts, '/b.WMF');
  assert.equal(listed(parts), 'jpeg png rels /ppt/b.xml /ppt/c.xml /docProps/core.xml /ppt/a2.xml');
});

test('relationships are added, redirected and removed in their text', () => {
  const parts = readPackage(slideFile(['']));
  const slide = '/ppt/slides/slide1.xml';
  // The slide's link to its layout already holds rId1, so new ids start at rId2. The ampersand is
  // escaped when written and comes back plain when parsed.
  const image = addRelationship(parts, slide, 'image', '/ppt/media/a&b.png');
  const web = addRelationship(parts, slide, 'link', 'https://x.org/?a&b', { external: true });
  const rels = () => getPartXml(parts, '/ppt/slides/_rels/slide1.xml.rels')!;
  assert.deepEqual(
    [image, web, parseRelationships(rels()).find(each => each.id === image)?.target],
    ['rId2', 'rId3', '../media/a&b.png'],
  );
  assert.equal(parseRelationships(rels()).find(each => each.id === web)?.external, true);
  // `$&` would insert the matched text if it were used as a plain replacement string, so this
  // target proves that it is taken literally. Null drops the web link.
  const patched = patchRelationshipTargets(
    rels(),
    new Map([
      [image, 'b$&.png'],
      [web, null],
    ]),
  );
  assert.deepEqual(
    parseRelationships(patched).map(each => each.target),
    ['../slideLayouts/slideLayout1.xml', 'b$&.png'],
  );
  // This part has no relationships yet, so they are created from the empty text and numbering
  // starts at 1.
  assert.equal(addRelationship(parts, '/ppt/new.xml', 'image', '/ppt/media/x.png'), 'rId1');
  // A root that closes itself must be opened to take a child, and the child must adopt the root's
  // prefix.
  const prefixed =
    '<pr:Relationships xmlns:pr="http://schemas.openxmlformats.org/package/2006/relationships"/>';
  assert.match(
    insertRelationshipXml(prefixed, '<Relationship Id="1"/>'),
    /><pr:Relationship Id="1"\/><\/pr:Relationships>$/,
  );
});

test('twice the same id is read, and a slide finds its master', () => {
  // A string pattern replaces just the first match, which is enough to give both relationships the
  // id rId1.
  const text = relationships({ rId1: ['image', 'a.png'], rId2: ['image', 'b.png'] }).replace('rId2', 'rId1');
  assert.deepEqual(
    parseRelationships(text).map(each => each.id),
    ['rId1', 'rId1'],
  );
  const parts = readPackage(slideFile(['']));
  // The slide itself links only to its layout, so the master has to be reached through that.
  assert.equal(
    inheritedShapeSourcePart(parts, '/ppt/slides/slide1.xml', 'master'),
    '/ppt/slideMasters/slideMaster1.xml',
  );
  assert.throws(
    () => inheritedShapeSourcePart(parts, '/ppt/none.xml', 'layout'),
    /has no slide layout relationship/,
  );
});

test('a copied part gets the next free name of its family', () => {
  const parts = new Map(
    ['/c/chart1.xml', '/c/chart5.xml', '/c/chart9.rels', '/c/x.xml'].map(name => [name, encode('')]),
  );
  // `chart9.rels` has another extension and doesn't count, so 5 is the highest chart. `x.xml` has
  // no number and counts as 0. `new3` isn't in the package, yet its own number still counts, which
  // gives 4.
  const names = { '/c/chart1.xml': '/c/chart6.xml', '/c/x.xml': '/c/x1.xml', '/c/new3': '/c/new4' };
  for (const [like, next] of Object.entries(names)) assert.equal(nextRelatedPartPath(parts, like), next);
});
