/*
 * Checks what disappears from a package after shapes or slides are removed. Releasing a part only
 * notes it in a batch that belongs to the part map; pruneUnreferencedParts ends the batch and
 * deletes what can no longer be reached from the package. The tests therefore drop the links
 * first, prune next and look at the parts last. Jumps to lost slides are a matter of markup alone
 * and are tested on single tags.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addRelationship, patchRelationshipTargets } from '#pptx/stored/links/edit-relationships.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { addMediaPart } from '#pptx/stored/media/add-media.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { afterEditBatch, pruneUnreferencedParts, releasePart } from '#pptx/stored/unused-parts/prune.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { deactivateSlideJumps } from '#pptx/stored/unused-parts/slide-jumps.ts';
import { slideFile } from '#test-support/office-file.ts';

const [one, two] = ['/ppt/slides/slide1.xml', '/ppt/slides/slide2.xml'] as const;
const media = '/ppt/media/image1.gif';
const deck = (): PartMap => readPackage(slideFile(['', '']));
const picture = { bytes: new Uint8Array(9), extension: 'gif', contentType: 'image/gif' };

test('a picture goes with the last shape that shows it', () => {
  const parts = deck();
  const id = addMediaPart(parts, one, picture);
  const shape = `<a:blip r:embed="${id}"/>`;
  // Nothing remains of the slide's markup here, so the picture's id counts as released. Neither
  // text binds a prefix, which makes "r" the one looked for.
  releaseDeletedShapeRelationships(parts, one, shape, '');
  assert.equal(partRelationships(parts, one).length, 1);
  assert.equal(parts.has(media), true, 'until the batch ends');
  pruneUnreferencedParts(parts);
  assert.equal(parts.has(media), false);
});

test('a deleted slide takes along what only it used', () => {
  const parts = deck();
  addMediaPart(parts, one, picture);
  // The second slide shares the stored picture, which is why the picture outlives the first slide.
  addMediaPart(parts, two, picture, { shareIdentical: true });
  const chart = '/ppt/charts/chart1.xml';
  setPartXml(parts, chart, '<c/>');
  addRelationship(parts, one, RELATIONSHIP_TYPE.chart, chart);
  setPartXml(parts, '/ppt/embeddings/book1.xlsx', '');
  // The workbook is reached only through the chart, so it has to go along with it.
  addRelationship(parts, chart, RELATIONSHIP_TYPE.package, '/ppt/embeddings/book1.xlsx');
  // The chart also leads back to its slide, which must not keep it alive.
  addRelationship(parts, chart, RELATIONSHIP_TYPE.slide, one);
  releasePart(parts, one);
  let ran = 0;
  afterEditBatch(parts, () => void ran++);
  const rels = '/ppt/_rels/presentation.xml.rels';
  // Without this the presentation would still lead to the slide, and pruning would keep it with
  // everything below it.
  setPartXml(parts, rels, patchRelationshipTargets(getPartXml(parts, rels)!, new Map([['rId10', null]])));
  pruneUnreferencedParts(parts);
  // The first call has already taken the batch away, so this one finds nothing to do and the
  // action isn't run again.
  pruneUnreferencedParts(parts);
  assert.equal(ran, 1);
  const left = [media, chart, '/ppt/embeddings/book1.xlsx'].map(part => parts.has(part));
  assert.deepEqual(left, [true, false, false]);
});

test('a jump to a slide that is gone does nothing', () => {
  const ids = new Set(['rId1']);
  // A link without an action counts as a jump and gets one that does nothing. With another action
  // only its id is emptied, and an id outside the set leaves the tag as it is. The ">" inside the
  // tooltip must not end the tag early.
  const cases = [
    [
      '<a:hlinkClick r:id="rId1" tooltip="a > b"/>',
      '<a:hlinkClick action="ppaction://noaction" r:id="" tooltip="a > b"/>',
    ],
    [
      "<a:hlinkClick r:id='rId1' action='ppaction://hlinksldjump'/>",
      '<a:hlinkClick r:id="" action="ppaction://noaction"/>',
    ],
    ['<a:hlinkHover r:id="rId1" action="other"/>', '<a:hlinkHover r:id="" action="other"/>'],
    ['<a:hlinkClick r:id="rId2"/>', '<a:hlinkClick r:id="rId2"/>'],
  ];
  for (const [xml, expected] of cases) assert.equal(deactivateSlideJumps(xml!, ids), expected);
});
