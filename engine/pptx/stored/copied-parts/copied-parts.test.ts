/*
 * Checks that markup copied from a slide of one deck to a slide of another brings its
 * relationships along. Each test builds two small packages, copies markup between their first
 * slides and reads the new ids out of the result by position. It then follows those ids in the
 * destination, since a copy may get other ids than its source had.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { addMediaPart } from '#pptx/stored/media/add-media.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { pruneUnreferencedParts } from '#pptx/stored/unused-parts/prune.ts';
import { slideFile } from '#test-support/office-file.ts';

const [one, two] = ['/ppt/slides/slide1.xml', '/ppt/slides/slide2.xml'] as const;
/**
 * Stored targets may be relative to their part, so they are resolved to full paths before
 * comparing. An id without a relationship throws here and fails the test.
 */
const targetOf = (parts: PartMap, part: string, id: string) => {
  const found = partRelationships(parts, part).find(each => each.id === id)!;
  return resolveRelationshipTarget(part, found.target);
};
const idsIn = (xml: string) => Array.from(xml.matchAll(/r:\w+="([^"]*)"/g), match => match[1]!);

test('copied markup brings its pictures, charts and diagrams along', () => {
  const [from, to] = [readPackage(slideFile([''])), readPackage(slideFile(['']))];
  const picture = { bytes: new Uint8Array(9).fill(3), extension: 'gif', contentType: 'image/gif' };
  const image = addMediaPart(from, one, picture);
  // The destination already holds the same bytes with the same extension, so the copy has to share
  // that picture and not add a second.
  addMediaPart(to, one, picture);
  setPartXml(from, '/ppt/charts/chart1.xml', '<c/>');
  setPartXml(from, '/ppt/embeddings/book1.xlsx', 'x');
  addRelationship(from, '/ppt/charts/chart1.xml', RELATIONSHIP_TYPE.package, '/ppt/embeddings/book1.xlsx');
  const chart = addRelationship(from, one, RELATIONSHIP_TYPE.chart, '/ppt/charts/chart1.xml');
  const drawing = addRelationship(from, one, RELATIONSHIP_TYPE.diagramDrawing, '/ppt/diagrams/drawing1.xml');
  setPartXml(from, '/ppt/diagrams/drawing1.xml', '<d/>');
  // The data names the drawing by an id of the slide, not of its own part, and the copied markup
  // never names the drawing itself.
  setPartXml(from, '/ppt/diagrams/data1.xml', `<dgm><dsp:dataModelExt relId="${drawing}"/></dgm>`);
  const data = addRelationship(from, one, RELATIONSHIP_TYPE.diagramData, '/ppt/diagrams/data1.xml');
  const web = addRelationship(from, one, RELATIONSHIP_TYPE.hyperlink, 'https://x.org/', { external: true });

  const xml = `<a r:embed="${image}" r:id="${chart}"/><b r:dm="${data}"/><c r:id="${web}"/><d r:id="none"/>`;
  const copied = copyReferencedRelationships(xml, {
    parts: to,
    destination: one,
    sourceParts: from,
    source: one,
  });
  const [i, c, d, w, none] = idsIn(copied) as [string, string, string, string, string];
  assert.equal(targetOf(to, one, i), '/ppt/media/image1.gif');
  assert.equal([...to.keys()].filter(name => name.includes('/media/')).length, 1);
  assert.equal(partRelationships(to, targetOf(to, one, c))[0]!.target, '../embeddings/book2.xlsx');
  // The id in the copied data must belong to the destination slide, so it is resolved against the
  // slide.
  const relId = /relId="([^"]+)"/.exec(getPartXml(to, targetOf(to, one, d))!)![1]!;
  assert.equal(getPartXml(to, targetOf(to, one, relId)), '<d/>');
  assert.equal(
    partRelationships(to, '/ppt/slides/slide1.xml').find(each => each.id === w)?.target,
    'https://x.org/',
  );
  // No relationship of the source has this id, so the markup keeps it unchanged.
  assert.equal(none, 'none');
});

test('a copied link finds the copy of its slide, or leads nowhere', () => {
  const created = (id: number) => `<p14:creationId xmlns:p14="u" val="${id}"/>`;
  const from = readPackage(slideFile([created(1), created(2), created(3)]));
  const to = readPackage(slideFile([created(9), created(2)]));
  const link = (target: string) => {
    const id = addRelationship(from, one, RELATIONSHIP_TYPE.slide, target);
    return `<a:hlinkClick r:id="${id}" action="ppaction://hlinksldjump"/>`;
  };
  // Creation ids decide the match: 2 is found in the destination at slide2.xml, while 3 is missing
  // among its ids 9 and 2.
  const xml = link(two) + link('/ppt/slides/slide3.xml');
  const copied = copyReferencedRelationships(xml, {
    parts: to,
    destination: one,
    sourceParts: from,
    source: one,
  });
  // The markup must be in the slide before the provisional targets are resolved, because a jump
  // without a slide is switched off in the stored text.
  setPartXml(to, one, `<p:sld>${copied}</p:sld>`);
  pruneUnreferencedParts(to);
  const [found, gone] = idsIn(getPartXml(to, one)!) as [string, string];
  assert.equal(targetOf(to, one, found), two);
  assert.equal(gone, '');
  assert.match(getPartXml(to, one)!, /noaction/);
  assert.equal(partRelationships(to, one).length, 2);
});
