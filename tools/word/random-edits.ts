// `node tools/word/random-edits.ts FOLDER [--minutes N] [--seed N] [--steps N]`: edits Word documents at random, takes steps
// back, and lays out by halves in changing views, as a person in a hurry does. What is kept from one version to the next has
// to equal a new reading of the same file and a new layout; the first difference in a document is told with its seed.
import { globSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { readyHyphenation } from '#docx/layout/text/hyphenation.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { editedAtRandom } from './edited-at-random.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    minutes: { type: 'string', default: '5' },
    seed: { type: 'string' },
    steps: { type: 'string', default: '25' },
  },
});
const files = positionals.flatMap(place =>
  /\.\w+$/.test(place)
    ? [place]
    : globSync('**/*.{docx,docm,dotx}', { cwd: place }).map(name => join(place, name)),
);

function readable(file: string): WordDocumentModel | undefined {
  try {
    return parseDocx(readFileSync(file));
  } catch {
    return undefined;
  }
}

const end = Date.now() + Number(values.minutes) * 60_000;
const first = Number(values.seed ?? Date.now() % 1_000_000);
let tried = 0;
let different = 0;
for (let seed = first; Date.now() < end && (values.seed === undefined || seed === first); seed++) {
  // What weak references have given stays in memory until then, with all its document.
  await setImmediate();
  const file = files[(seed * 7919) % files.length]!;
  const model = readable(file);
  if (!model) continue;
  await readyHyphenation(model);
  tried++;
  const found = editedAtRandom(model, seed, Number(values.steps));
  if (found === undefined) continue;
  different++;
  console.log(`--seed ${seed}, ${basename(file)}: ${found}`);
}
console.log(`${tried} documents edited, ${different} with a difference`);
process.exitCode = different > 0 ? 1 : 0;
