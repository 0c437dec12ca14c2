/*
 * Checks how relationships are read from a package and from bare text, and how part names turn
 * into relative targets and back. A small deck built in memory goes through reading, lookup and
 * writing; the other cases need only strings.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relativeTarget, sourcePartPathForRelsPath } from '#pptx/stored/links/part-paths.ts';
import { parseRelationshipsXml, relationshipTargetByType } from '#pptx/stored/links/relationships.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';

test('a deck reads, follows its relationships and writes back', () => {
  const parts = readPackage(slideFile(['']));
  const layout = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/slideLayout';
  assert.equal(
    relationshipTargetByType(parts, '/ppt/slides/slide1.xml', layout),
    '/ppt/slideLayouts/slideLayout1.xml',
  );
  // Compares the parts after a second reading, not the bytes of the package.
  assert.deepEqual(readPackage(writePackage(parts)), parts);
});

test('two relationships with one id are refused', () => {
  const text = relationships({ rId1: ['image', 'a.png'], rId2: ['image', 'b.png'] });
  assert.deepEqual(
    parseRelationshipsXml(text).map(each => each.id),
    ['rId1', 'rId2'],
  );
  // `replace` with a string changes only the first `rId2`, which is enough to give both
  // relationships the id `rId1`.
  assert.throws(() => parseRelationshipsXml(text.replace('rId2', 'rId1')), /identity is ambiguous/);
});

test('part names and targets', () => {
  assert.equal(relativeTarget('/ppt/slides/slide1.xml', '/ppt/media/image1.png'), '../media/image1.png');
  assert.equal(relativeTarget('/ppt/slides/slide1.xml', '/ppt/slides/slide2.xml'), 'slide2.xml');
  // The package's own relationships belong to no part, so there is no source to name.
  assert.equal(sourcePartPathForRelsPath('/_rels/.rels'), undefined);
  assert.equal(sourcePartPathForRelsPath('/ppt/slides/_rels/slide1.xml.rels'), '/ppt/slides/slide1.xml');
});
