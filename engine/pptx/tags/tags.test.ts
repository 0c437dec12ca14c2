/*
 * Writes and reads tags on one slide in a fixed sequence, where each step builds on the markup and
 * tag parts that the earlier ones left. It shows when a write fills the part already there and
 * when it adds a new one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { slideFile } from '#test-support/office-file.ts';
import { readTags, writeTags } from './tags.ts';

const part = 'ppt/slides/slide1.xml';
const shape = (id: number, inside: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box"/><p:cNvSpPr/><p:nvPr>${inside}</p:nvPr></p:nvSpPr><p:spPr/></p:sp>`;

test('tags of copies are each one’s own, a second write goes into the same part, and a lost part is replaced', () => {
  // No relationship of the slide has the id rId77, so shapes 2 and 3 start with references that
  // lead nowhere.
  const leads = '<p:custDataLst><p:tags r:id="rId77"/></p:custDataLst><p:extLst/>';
  const file = slideFile([shape(2, leads) + shape(3, leads) + shape(4, '<p:extLst/>')]);
  const parts = new StagedParts(new OfficePackage(file));
  const tagsOf = (shapeId?: string) =>
    Object.fromEntries(readTags(parts, { part, ...(shapeId && { shapeId }) }));
  const write = (tags: Record<string, string>, shapeId?: string) =>
    writeTags(parts, { part, ...(shapeId && { shapeId }) }, new Map(Object.entries(tags)));
  const stored = () => parts.partNames().filter(name => name.startsWith('ppt/tags/'));
  const markup = () => new TextDecoder().decode(parts.partVersion(part) as Uint8Array);

  write({ KEY: 'two' }, '2');
  assert.equal(markup().match(/<p:custDataLst><p:tags [^>]*\/><\/p:custDataLst>/g)?.length, 2);
  assert.deepEqual([tagsOf('2'), tagsOf('3'), tagsOf()], [{ KEY: 'two' }, {}, {}]);
  // A copy of the shape has its reference, too.
  const id = /<p:tags r:id="(rId(?!77)\d+)"/.exec(markup())![1]!;
  // Only shape 3 still has rId77 by now, so this makes it share the part of shape 2.
  parts.take(part, new TextEncoder().encode(markup().replace('rId77', id)));
  assert.deepEqual(tagsOf('3'), { KEY: 'two' });
  write({ KEY: 'three' }, '3');
  // Two references led to one part, so the write gave shape 3 a new part and left shape 2 its
  // value.
  assert.deepEqual([tagsOf('2'), tagsOf('3')], [{ KEY: 'two' }, { KEY: 'three' }]);
  write({ KEY: '<3>', MORE: '' }, '3');
  // Shape 3 now has its part to itself, so that was filled again and the count stays at two.
  assert.deepEqual([tagsOf('3'), stored().length], [{ KEY: '<3>', MORE: '' }, 2]);
  write({ KEY: 'four' }, '4');
  assert.match(markup(), /<p:nvPr><p:custDataLst>.{0,200}<\/p:custDataLst><p:extLst\/>(?=<\/p:nvPr>.*$)/);
  write({ KEY: 'slide' });
  // The slide's own list belongs to cSld, after the shape tree.
  assert.match(markup(), /<\/p:spTree><p:custDataLst>/);
  assert.throws(() => write({}, '9'), /Shape 9 was not found/);
});
