/*
 * Asks for fourteen families in one document and checks that only twelve are fetched, and that one
 * left over is fetched once `allowFetching` has run. The bridge and `fetch` are replaced, and each
 * fetched address is noted by its last part. Both lists are emptied by `splice` between the
 * rounds, so the second sees only its own entries.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Kestro, useKestro } from '#bridge/kestro.ts';
import { displayFamilies, onFamilyAsked } from '#painting/fonts/display-families.ts';
import { allowFetching, missingFaces } from './missing-fonts.ts';

test('families that were too many for one document are fetched for the next one that asks for them', async t => {
  const fetched: string[] = [];
  t.mock.method(globalThis, 'fetch', async (url: string) => {
    fetched.push(decodeURIComponent(String(url).split('/').at(-1)!));
    return new Response('');
  });
  const request = async (_: unknown, families: readonly string[]) => ({
    faces: [],
    stylesheets: families.map(family => `kestro-font://styles/${encodeURIComponent(family)}`),
  });
  useKestro({ request } as unknown as Kestro);
  const families = Array.from({ length: 14 }, (_, index) => `Rare Font ${index + 1}`);
  const asked: string[] = [];
  onFamilyAsked(family => void asked.push(family));
  for (const family of families) displayFamilies([family]);
  await missingFaces(asked.splice(0));
  assert.deepEqual(fetched.splice(0), families.slice(0, 12));

  allowFetching();
  // The first family was fetched already and isn't asked for again; index 12 is the thirteenth,
  // the first one left over.
  for (const family of [families[0]!, families[12]!]) displayFamilies([family]);
  assert.deepEqual(asked, [families[12]]);
  await missingFaces(asked);
  assert.deepEqual(fetched, [families[12]]);
});
