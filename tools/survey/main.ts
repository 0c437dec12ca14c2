// `npm run survey -- FOLDER [--out FILE.json]`: takes every document below a folder through the whole road,
// each in a process of its own with a time and memory bound, and prints a table for each kind.
import { readdirSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { extname, join, relative, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import type { SurveyRow } from './row.ts';
import { surveyFile } from './survey-file.ts';
import { table } from './table.ts';

const bounds = { seconds: 60, heapMb: 2048 };
const kinds = /^\.(?:doc|dot|xls|xlt|ppt|pot|pps|thm)[xm]?$/i;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { out: { type: 'string' }, only: { type: 'string' }, jobs: { type: 'string' } },
});
const folder = resolve(positionals[0] ?? '.');
const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter(name => kinds.test(extname(name)) && (!values.only || new RegExp(values.only).test(name)))
  .map(name => join(folder, name))
  .sort();

const rows: SurveyRow[] = [];
const waiting = [...files];
const jobs = Number(values.jobs) || Math.max(1, Math.floor(availableParallelism() / 2));
await Promise.all(
  Array.from({ length: jobs }, async () => {
    for (let file = waiting.shift(); file; file = waiting.shift())
      rows.push({ ...(await surveyFile(file, bounds)), file: relative(folder, file) });
  }),
);
rows.sort((a, b) => a.file.localeCompare(b.file));
if (values.out) writeFileSync(values.out, JSON.stringify({ rows }, undefined, 1));
console.log(table(rows));
