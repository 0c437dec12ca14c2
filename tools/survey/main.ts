// `npm run survey -- FOLDER [--out FILE.json]`: takes every document below a folder through the whole road,
// each in a process of its own with a time and memory bound, and prints a table for each kind.
import { fork } from 'node:child_process';
import { readdirSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { dirname, extname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import type { Step, SurveyRow } from './row.ts';
import { table } from './table.ts';

const secondsPerFile = 60;
const heapMb = 2048;
const kinds = /^\.(doc|xls|ppt|pot|thm)[xm]?$|^\.(dot|xlt|pot)[xm]$/i;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { out: { type: 'string' }, only: { type: 'string' }, jobs: { type: 'string' } },
});
const folder = resolve(positionals[0] ?? '.');
const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter(name => kinds.test(extname(name)) && (!values.only || new RegExp(values.only).test(name)))
  .map(name => join(folder, name))
  .sort();

/** The row of a document; what its process had told when it was stopped or died stays in it. */
function survey(file: string): Promise<SurveyRow> {
  return new Promise(done => {
    const one = join(dirname(fileURLToPath(import.meta.url)), 'one.ts');
    const child = fork(one, [file], {
      execArgv: [`--max-old-space-size=${heapMb}`],
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    });
    let step: Step | 'end' = 'open';
    let row: SurveyRow = { file, kind: extname(file).slice(1), open: 'timeout', ms: {}, measures: {} };
    let errors = '';
    let late = false;
    child.stderr?.on('data', piece => {
      errors = (errors + piece).slice(-2000);
    });
    child.on('message', (told: { step: Step | 'end'; row: SurveyRow }) => {
      ({ step, row } = told);
    });
    const timer = setTimeout(() => {
      late = true;
      child.kill('SIGKILL');
    }, secondsPerFile * 1000);
    child.on('close', () => {
      clearTimeout(timer);
      if (step !== 'end') markStopped(row, step, late, errors);
      done({ ...row, file: relative(folder, file) });
    });
  });
}

function markStopped(row: SurveyRow, step: Step, late: boolean, errors: string) {
  const how = late ? 'timeout' : 'failed';
  if (step === 'open') row.open = how;
  if (step === 'show') row.show = how;
  if (step === 'save') row.saved = 'failed';
  if (step === 'edit') row.edited = 'failed';
  row.message = late ? `${step}: over ${secondsPerFile} s` : `${step}: ${errors.trim().split('\n').at(-1)}`;
}

const rows: SurveyRow[] = [];
const waiting = [...files];
const jobs = Number(values.jobs) || Math.max(1, Math.floor(availableParallelism() / 2));
await Promise.all(
  Array.from({ length: jobs }, async () => {
    for (let file = waiting.shift(); file; file = waiting.shift()) rows.push(await survey(file));
  }),
);
rows.sort((a, b) => a.file.localeCompare(b.file));
if (values.out) writeFileSync(values.out, JSON.stringify({ rows }, undefined, 1));
console.log(table(rows));
