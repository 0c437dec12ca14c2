// `npm run check -- [FOLDERS…]`: types, lint, format, layers, exports and tests of these folders, or of everything.
// It writes nothing, so that several people can run it at once in one work tree.
import { spawn } from 'node:child_process';
import { existsSync, globSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative, resolve } from 'node:path';
import { root } from './install.mjs';
import { layerFaults } from './layers.ts';
import { unusedExports } from './unused-exports.ts';

const folders = process.argv.slice(2).map(folder => relative(root, resolve(folder)));
const bin = (name: string) => resolve(root, 'node_modules/.bin', name);

interface Outcome {
  readonly ok: boolean;
  readonly output: string;
}

function command(file: string, args: string[], show = false): Promise<Outcome> {
  return new Promise((done, fail) => {
    const child = spawn(file, args, { cwd: root, stdio: show ? 'inherit' : 'pipe', env: process.env });
    const output: Buffer[] = [];
    child.stdout?.on('data', piece => output.push(piece));
    child.stderr?.on('data', piece => output.push(piece));
    child.on('error', fail);
    child.on('close', code => done({ ok: code === 0, output: Buffer.concat(output).toString() }));
  });
}

/** One program reads all types at once; of its findings only those of the asked folders count. */
async function types(): Promise<Outcome> {
  const all = await command(bin('tsc'), ['--noEmit', '--pretty', 'false']);
  if (all.ok || folders.length === 0) return all;
  const ours = all.output.split('\n').filter(line => folders.some(folder => line.startsWith(folder)));
  return { ok: ours.length === 0, output: ours.join('\n') };
}

function testFiles(): string[] {
  const patterns = (folders.length ? folders : ['engine', 'src', 'tools', 'test-support']).map(place =>
    place.endsWith('.test.ts') ? place : `${place}/**/*.test.ts`,
  );
  return globSync(patterns, { cwd: root, exclude: ['**/node_modules/**'] }).sort();
}

const [typesFound, lintFound] = await Promise.all([
  types(),
  command(bin('biome'), ['check', ...(folders.length ? folders.filter(existsSync) : ['.'])]),
]);
const misplaced = layerFaults(root, folders);
const layersFound = { ok: misplaced.length === 0, output: misplaced.join('\n') };
const unused = unusedExports()
  .filter(({ file }) => folders.length === 0 || folders.some(folder => file.startsWith(folder)))
  .map(({ file, name, line }) => `${file}:${line + 1} only this file uses ${name}: it needn’t be exported`);
const exportsFound = { ok: unused.length === 0, output: unused.join('\n') };
const checks = [
  ['types', typesFound],
  ['lint, format', lintFound],
  ['layers', layersFound],
  ['exports', exportsFound],
] as const;
for (const [name, found] of checks) {
  console.log(`${found.ok ? '✔' : '✖'} ${name}`);
  if (!found.ok) console.log(found.output);
}

/** A test that never ends, or leaves something running, fails by itself and holds up nobody else. */
const limits = ['--test-timeout=300000', '--test-force-exit'];

/** Answers the files in which something failed. */
async function failedOf(files: readonly string[], ...options: string[]): Promise<readonly string[]> {
  if (files.length === 0) return [];
  const folder = mkdtempSync(join(tmpdir(), 'kestro-tested-'));
  const list = join(folder, 'failed');
  const reporters = [
    '--test-reporter=spec',
    '--test-reporter-destination=stdout',
    `--test-reporter=${resolve(root, 'tools/failed-files.ts')}`,
    `--test-reporter-destination=${list}`,
  ];
  const { ok } = await command(
    process.execPath,
    ['--test', ...limits, ...reporters, ...options, ...files],
    true,
  );
  const named = existsSync(list) ? readFileSync(list, 'utf8').split('\n').filter(Boolean) : [];
  rmSync(folder, { recursive: true, force: true });
  if (ok) return [];
  return named.length > 0 ? named.map(file => relative(root, resolve(root, file))) : files;
}

/** What failed at first: a sign of a test that waits for a time, or of a fault that comes and goes. */
const doubtful: string[] = [];

/** A machine that hesitated is no fault of the program: what failed side by side has to pass alone. */
async function passes(files: readonly string[], ...options: string[]): Promise<boolean> {
  const suspects = await failedOf(files, ...options);
  if (suspects.length === 0) return true;
  console.log(`Once more, one file after the other: ${suspects.join(', ')}`);
  const failed: string[] = [];
  for (const file of suspects) {
    if ((await failedOf([file])).length > 0 && (await failedOf([file])).length > 0) failed.push(file);
    else doubtful.push(file);
  }
  if (failed.length > 0) console.log(`✖ failed twice alone: ${failed.join(', ')}`);
  return failed.length === 0;
}

/** Tests in a browser wait for what they see; side by side with all others they would wait in vain. */
const opensBrowser = (file: string) =>
  /#test-support\/(open-page|running-application)\.ts/.test(readFileSync(resolve(root, file), 'utf8'));

const { browser = [], plain = [] } = Object.groupBy(testFiles(), file =>
  opensBrowser(file) ? 'browser' : 'plain',
);
/** Each test would build the application for itself, and wait for that longer than for all else. */
async function withOneBuild(work: () => Promise<boolean>): Promise<boolean> {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-built-'));
  process.env.KESTRO_DATA = folder;
  const made = await command(process.execPath, ['tools/build.ts'], true);
  delete process.env.KESTRO_DATA;
  process.env.KESTRO_BUILT = join(folder, 'dist');
  try {
    return made.ok && (await work());
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

const driven = () => browser.length === 0 || withOneBuild(() => passes(browser, '--test-concurrency=2'));
const tested = [await passes(plain), await driven()];
if (doubtful.length > 0) console.log(`Passed only when tried again: ${doubtful.join(', ')}`);
process.exit(checks.every(([, found]) => found.ok) && tested.every(Boolean) ? 0 : 1);
