/*
 * Builds small decks in memory, compares them and checks the revisions found, then reads revision
 * ids back from text. The helpers write slide markup in which one property can vary at a time, so
 * that each expected aspect has a single cause. Expected lists are compared in order, which makes
 * the order of revisions part of what is tested.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, slideFile } from '#test-support/office-file.ts';
import { comparePresentations } from './compare-presentations.ts';
import { parseRevisionId } from './revision-ids.ts';

/**
 * `more` goes into the run just before its text, where a test can add run properties or blanks.
 */
const shape = (id: number, text: string, { x = 0, cx = 100, color = 'FF0000', more = '' } = {}) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box &amp; ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="0"/><a:ext cx="${cx}" cy="5"/></a:xfrm><a:solidFill><a:srgbClr val="${color}"/></a:solidFill></p:spPr><p:txBody><a:bodyPr/><a:p><a:r>${more}<a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;
const picture = (link: string) =>
  `<p:pic><p:nvPicPr><p:cNvPr id="9" name="Picture"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="${link}"/></p:blipFill><p:spPr/></p:pic>`;
/**
 * The relationship id and the image's byte vary independently, so a test can change the name of a
 * link without its content, or the reverse.
 */
const withPicture = (link: string, byte: number) => ({
  'ppt/slides/_rels/slide1.xml.rels': relationships({
    rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
    [link]: ['image', '../media/a.png'],
  }),
  'ppt/media/a.png': new Uint8Array([byte]),
});

test('a comparison tells what changed, and how', () => {
  const before = [shape(2, 'a') + shape(3, 'b') + shape(4, 'c') + shape(5, 'gone')];
  const after = [
    shape(2, 'A') + shape(3, 'b', { x: 7, cx: 8 }) + shape(4, 'c', { color: '00FF00' }) + shape(6, 'new'),
    shape(2, 'slide'),
  ];
  const revisions = comparePresentations(slideFile(before), slideFile(after));
  assert.deepEqual(
    revisions.map(({ id, aspects, text }) => [id, aspects?.join(), text]),
    [
      ['shape~:256:2', 'text', 'A'],
      ['shape~:256:3', 'position,size', 'b'],
      ['shape~:256:4', 'formatting', 'c'],
      ['shape+:256:6', undefined, 'new'],
      ['shape-:256:5', undefined, 'gone'],
      ['slide+:257', undefined, undefined],
    ],
  );
  // The markup holds `&amp;`, so this also checks that names arrive decoded.
  assert.equal(revisions[0]?.shapeName, 'Box & 2');
  // With the decks swapped, the second slide exists only in the original and is reported as
  // deleted.
  assert.deepEqual(comparePresentations(slideFile(after), slideFile(before)).at(-1)?.kind, 'slideDeleted');
});

test('what nobody sees is no change, but another picture is', () => {
  const marked = shape(2, 'a', { more: '\n <a:rPr dirty="0" err="1"/>' });
  const plain = shape(2, 'a', { more: '<a:rPr/>' });
  const deck = (text: string, link: string, byte: number) =>
    slideFile([text + picture(link)], withPicture(link, byte));
  // The decks differ in blanks, proofing marks and the picture's relationship id, all of which
  // normalizing evens out.
  assert.deepEqual(comparePresentations(deck(plain, 'rId5', 1), deck(marked, 'rId8', 1)), []);
  // Same id and path, but one other byte gives the image a new key. Neither text nor frame
  // differs, which leaves formatting.
  const [replaced] = comparePresentations(deck(plain, 'rId5', 1), deck(plain, 'rId5', 2));
  assert.deepEqual([replaced?.id, replaced?.aspects], ['shape~:256:9', ['formatting']]);
});

test('ids of revisions are read back', () => {
  // Numbers stay text, so the leading zero of `04` survives.
  assert.deepEqual(parseRevisionId('shape~:256:04'), { kind: 'shapeChanged', sldId: '256', shapeId: '04' });
  // In turn: a sign that slides do not have, a shape number on a slide, none on a shape, a leading
  // blank, and a slide number that is no number.
  for (const id of ['slide~:1', 'slide+:1:2', 'shape+:1', ' slide+:1', 'slide+:x']) {
    assert.equal(parseRevisionId(id), undefined, id);
  }
});
