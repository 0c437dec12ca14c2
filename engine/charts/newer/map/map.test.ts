/*
 * Checks maps from names to drawn regions: how names and codes find their regions, how rings
 * survive being encoded or cut, and what a whole chart draws. The chart tests build a map, turn it
 * into text, read that back and paint it, so storing and reading are covered along with the
 * drawing. Edits work on the built chart itself, which is then drawn a second time. Places are
 * compared with one another rather than with fixed coordinates, so a change of scale doesn't break
 * them.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { deflateSync } from 'fflate';
import { chartText } from '#charts/design/new-chart.ts';
import { newerChart } from '#charts/design/newer-chart.ts';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import { drawChart } from '#charts/paint-chart.ts';
import { storedChart } from '#charts/stored-chart.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { boxOf, chartBox, chartMeasure, chartTheme, textsOf } from '#test-support/documents/drawn-chart.ts';
import type { Box } from '#types/scene.ts';
import { regionsNamed } from './region-names.ts';
import { decodeRing, encodeRing } from './rings.ts';

/**
 * States come out as country and code, such as `US-CA`, countries as their code alone, and unknown
 * names stay `undefined` in their place.
 */
const codesOf = (texts: readonly string[], within?: readonly string[]) =>
  regionsNamed(texts, within).map(
    region => region && [region.country, region.code].filter(Boolean).join('-'),
  );

test('regions are known by names in several languages and by codes, which mean the same kind of region', () => {
  assert.deepEqual(codesOf(['Germany', 'Österreich', 'USA', 'Côte d’Ivoire', 'Nowhere']), [
    'DE',
    'AT',
    'US',
    'CI',
    undefined,
  ]);
  // These codes can all be countries, so `CA` is Canada here; next to `NY` below, the same code is
  // California.
  assert.deepEqual(codesOf(['CA', 'DE', 'FR']), ['CA', 'DE', 'FR']);
  // Georgia is a country as well, but its neighbors in the list make it the state.
  assert.deepEqual(codesOf(['CA', 'Georgia', 'NY']), ['US-CA', 'US-GA', 'US-NY']);
  // The second list names the country of each text, which turns `WA` into the Australian state.
  assert.deepEqual(codesOf(['Victoria', 'WA'], ['Australia', 'Australia']), ['AU-VIC', 'AU-WA']);
});

test('outlines are read as far as they go', () => {
  assert.deepEqual(decodeRing('A'), [0, 0]);
  // Both signs, five decimals and a point close to the date line must come back exactly.
  const ring = [-179.99999, 12.5, 8.40436, -45.00001, 8.40436, 0];
  assert.deepEqual(decodeRing(encodeRing(ring)), ring);
  // A text cut off in the middle still gives the first point unharmed.
  assert.deepEqual(decodeRing(encodeRing(ring).slice(0, 14)).slice(0, 2), ring.slice(0, 2));
});

const cells = () => undefined;
const mapOf = (names: string, values: string) =>
  newerChart({ form: 'regionMap', series: [{ categories: names, values }], cells });

/**
 * Takes a built chart or its text; the text lets a test change the markup before it is read.
 */
function drawn(root: ReturnType<typeof mapOf> | string) {
  const text = typeof root === 'string' ? root : chartText(root);
  const chart = storedChart(() => ({ root: parseXmlText(text) }), { theme: chartTheme, colors: {} })!;
  const host = { measure: chartMeasure, colors: chartTheme.colors, source: { part: 'chart' } };
  const { primitives, places } = drawChart(chart, chartBox, host);
  return { chart, primitives, places };
}

test('a map colors regions between the least number and the largest, in their places', () => {
  const root = mapOf('Spain,Poland,Portugal', '10,30,20');
  const { primitives, places } = drawn(root);
  const [spain, poland, portugal] = [0, 1, 2].map(index => boxOf(places, `series:0/point:${index}`));
  const rightOf = ({ x, width }: Box) => x + width;
  // Right edges go from west to east: Portugal, Spain, Poland.
  assert.ok(rightOf(portugal!) < rightOf(spain!) && rightOf(spain!) < rightOf(poland!));
  assert.ok(poland!.y < spain!.y);
  // The legend starts with the largest number.
  assert.deepEqual(textsOf(primitives, 'legend/entry:0'), ['30']);
  assert.deepEqual(textsOf(primitives, 'legend/entry:1'), ['10']);
  const change = {
    mapColors: ['#FF0000', null, '#0000FF'],
    mapArea: 'world',
    regionNames: 'showAll',
  } as const;
  // The edit changes `root` itself, which is why the same object is drawn again below.
  applyChartEdit(root, { elements: { 'series:0': change } }, { cells });
  const { chart, ...changed } = drawn(root);
  const colorOf = (index: number) =>
    changed.primitives.find(
      each => each.kind === 'path' && each.source?.element === `series:0/point:${index}`,
    );
  // Spain has the least number and takes the first color, Poland the largest and takes the last;
  // the middle one is left open by `null`.
  assert.deepEqual(
    [0, 1].map(index => (colorOf(index) as { fill?: string }).fill?.toUpperCase()),
    ['#FF0000', '#0000FF'],
  );
  assert.equal(chart.groups[0]!.map!.area, 'world');
  assert.ok(textsOf(changed.primitives).includes('Poland'));
});

test('outlines in the file win over our own, and damaged ones cost nothing', () => {
  // Pairs of longitude and latitude: a rectangle 20 degrees wide and 10 high.
  const square = encodeRing([0, 0, 0, 10, 20, 10, 20, 0]);
  const markup = `<c:cache xmlns:c="x"><c:geoData entityName="Atlantis" entityId="7"><c:geoPolygon pcaRings="1,${square}"/></c:geoData></c:cache>`;
  const packed = toBase64(deflateSync(new TextEncoder().encode(markup)));
  // Opens the geography element, which closes itself, to put the cache within it.
  const withCache = (binary: string) =>
    chartText(mapOf('Atlantis,Peru', '1,2')).replace(
      /(<cx:geography[^>]*?)\/>/,
      `$1><cx:geoCache provider="p"><cx:binary>${binary}</cx:binary></cx:geoCache></cx:geography>`,
    );
  // No known region is called Atlantis, so its outline can come from the cache alone.
  assert.ok(boxOf(drawn(withCache(packed)).places, 'series:0/point:0').width > 10);
  // With the packed bytes cut short Atlantis is gone, but Peru must still be drawn from the
  // program's own outlines.
  const { places } = drawn(withCache(packed.slice(0, 8)));
  assert.equal(
    places.find(({ element }) => element === 'series:0/point:0'),
    undefined,
  );
  assert.ok(boxOf(places, 'series:0/point:1').width > 10);
});
