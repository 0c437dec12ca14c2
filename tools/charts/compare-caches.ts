// `node tools/charts/compare-caches.ts FILES OR FOLDERS…`: builds what charts keep of their cells anew, and lists each
// reference for which the file holds something else, or nothing.
import { globSync, readFileSync, statSync } from 'node:fs';
import { join, relative } from 'node:path';
import { cacheCount, checkedCaches } from './checked-caches.ts';

const files = process.argv
  .slice(2)
  .flatMap(place =>
    statSync(place).isDirectory() ? globSync(join(place, '**/*.{xlsx,xlsm,docx,pptx,pptm}')).sort() : [place],
  );

const states: Record<string, number> = {};
let [equal, compared, charts] = [0, 0, 0];
for (const file of files) {
  let found: ReturnType<typeof checkedCaches>;
  try {
    found = checkedCaches(readFileSync(file));
  } catch (error) {
    console.log(`${relative('.', file)}: ${error instanceof Error ? error.message : error}`);
    continue;
  }
  const [same, all] = cacheCount(found);
  equal += same;
  compared += all;
  charts += found.length;
  for (const { part, caches } of found) {
    for (const { reference, state } of caches) {
      states[state] = (states[state] ?? 0) + 1;
      if (state !== 'equal') console.log(`${relative('.', file)} ${part}: ${reference} is ${state}`);
    }
  }
}
console.log(`\n${equal} of ${compared} caches of ${charts} charts hold what their cells do.`, states);
