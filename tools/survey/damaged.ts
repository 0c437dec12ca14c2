// `node tools/survey/damaged.ts FOLDER [--count 2000] [--minutes 20] [--seed 1] [--keep FOLDER] [--slowest 0]`: damages
// documents of a folder at random and takes each through the whole road, in a process of its own. Tells those that take too
// long or too much memory, and those that open but can't be saved. `--keep` leaves them in a folder, and with them the
// `--slowest` ones of each kind for `frozen.ts`: those whose damage costs most time.
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { basename, extname, join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { bundleRoad } from './bundled-road.ts';
import { damaged, randomFrom } from './damage.ts';
import { roads } from './roads.ts';
import type { SurveyRow } from './row.ts';
import { SlowestDamages } from './slowest-damages.ts';
import { surveyFile } from './survey-file.ts';

const mostSeconds = 10;
const mostMb = 1024;
/** Larger ones take their time by right. */
const largestFile = 2 ** 20;
/** On a busy machine a second may be a minute. */
const bounds = { seconds: 120, heapMb: mostMb };

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    count: { type: 'string', default: '2000' },
    minutes: { type: 'string', default: '20' },
    seed: { type: 'string', default: '1' },
    jobs: { type: 'string' },
    keep: { type: 'string' },
    slowest: { type: 'string', default: '0' },
  },
});
const source = resolve(positionals[0] ?? '.');
const files = readdirSync(source, { recursive: true, encoding: 'utf8' })
  .filter(name => Object.hasOwn(roads, extname(name).slice(1).toLowerCase()))
  .map(name => join(source, name))
  .filter(file => statSync(file).size <= largestFile)
  .sort();
const folder = mkdtempSync(join(tmpdir(), 'kestro-damaged-'));
const program = await bundleRoad(mkdtempSync(join(folder, 'road-')));
const until = Date.now() + Number(values.minutes) * 60_000;
const counts = { tried: 0, opened: 0, refused: 0, saved: 0 };

/** What is wrong with a row, or nothing. */
function fault({
  open,
  saved,
  edited,
  message = '',
  peakMb = 0,
  cpuSeconds = 0,
}: SurveyRow): string | undefined {
  if (cpuSeconds > mostSeconds) return `${cpuSeconds} s`;
  if (peakMb > mostMb) return `${peakMb} MB`;
  // What a reader misses in a file is told as damage; a mistake of the program's own is none of the file's.
  if (open === 'timeout' || /^(?:Type|Range|Reference)Error/.test(message)) return message;
  if (open === 'opened' && (saved === 'failed' || edited === 'failed')) return `can't be saved: ${message}`;
  return undefined;
}

const slowest = new SlowestDamages(Number(values.slowest), async file => {
  const { cpuSeconds = 0 } = await surveyFile(file, bounds, program);
  return cpuSeconds;
});

async function tryOne(number: number): Promise<void> {
  const random = randomFrom(Number(values.seed) * 1_000_003 + number);
  const original = files[Math.floor(random() * files.length)]!;
  const file = join(folder, `${number}-${basename(original)}`);
  try {
    writeFileSync(file, damaged(readFileSync(original), random));
  } catch {
    // The original is damaged already, or has a password.
    return;
  }
  const row = await surveyFile(file, bounds, program);
  counts.tried++;
  if (row.open === 'opened') counts.opened++;
  if (row.open === 'refused') counts.refused++;
  if (row.edited === 'kept' || row.saved === 'same') counts.saved++;
  const told = fault(row);
  if (told) console.log(`${basename(file)}: ${told}`);
  if (told && values.keep) {
    mkdirSync(values.keep, { recursive: true });
    copyFileSync(file, join(values.keep, basename(file)));
  }
  if (row.open === 'opened') await slowest.note(original, readFileSync(file), row.cpuSeconds ?? 0);
  rmSync(file, { force: true });
}

let next = 0;
const work = async () => {
  while (next < Number(values.count) && Date.now() < until) await tryOne(next++);
};
const jobs = Number(values.jobs) || Math.max(1, Math.floor(availableParallelism() / 2));
await Promise.all(Array.from({ length: jobs }, work));
rmSync(folder, { recursive: true, force: true });
if (values.keep) slowest.keepIn(values.keep);
console.log(counts);
