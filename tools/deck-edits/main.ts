// `node tools/deck-edits/main.ts FOLDER [--check COMMAND] [--only WORDS]`: edits every presentation of a folder in every
// way there is, and tells what goes wrong.
//
// First the text of each shape is sent back as it was read: its slide must stay the same byte for byte. Then texts are
// edited at random, and must read as they were typed. Then each kind of edit is saved and opened again. With a command
// that checks packages (`COMMAND FILE --against ORIGINAL`), it looks at what was saved.
import { execFile } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs, promisify } from 'node:util';
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { copyParts, runBatch } from '#pptx/edit/batch/run-batch.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { DeckReader } from '#pptx/reading/deck/deck-reader.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { randomBelow } from '#test-support/random-below.ts';
import { UserFacingError } from '#types/errors.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';
import { designScenarios } from './design-scenarios.ts';
import { drawingScenarios } from './drawing-scenarios.ts';
import { lookScenarios } from './look-scenarios.ts';
import { movingScenarios } from './moving-scenarios.ts';
import { objectScenarios } from './object-scenarios.ts';
import { editedAtRandom, shownText } from './random-typing.ts';
import { scenarios as plainScenarios } from './scenarios.ts';

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: { check: { type: 'string' }, only: { type: 'string' } },
});
const [folder] = positionals;
if (folder === undefined) throw new Error('Name a folder with presentations.');

setChartWorkbooks(embeddedWorkbooks);
const scenarios = {
  ...plainScenarios,
  ...designScenarios,
  ...movingScenarios,
  ...drawingScenarios,
  ...lookScenarios,
  ...objectScenarios,
};
const run = promisify(execFile);
const temporary = mkdtempSync(join(tmpdir(), 'deck-edits-'));
const stamp = { at: new Date(Date.UTC(2030, 0, 1)) };
let findings = 0;
const report = (name: string, what: string, text: string) => {
  findings++;
  console.log(`${name} · ${what}: ${text}`);
};
const counts = { texts: 0, edits: 0, checks: 0 };

/** What a page would hold of the deck: it gets it as JSON. */
const opened = (bytes: Uint8Array): DeckModel =>
  JSON.parse(JSON.stringify({ ...parsePptx(bytes, { mediaBytes: true }), media: undefined }));

function sendTextsBack(name: string, file: Uint8Array, deck: DeckModel): void {
  const builder = new PptxBuilder(new LazyPartMap(file));
  for (const { index, partPath, shapes } of deck.slides) {
    const before = partPath && builder.parts.get(partPath);
    if (!partPath || !before) continue;
    for (const { id, textLines, elementTag } of shapes) {
      if (!textLines || elementTag !== 'p:sp' || id >= 1_500_000_000) continue;
      counts.texts += textLines.length;
      runBatch(builder, [
        { type: 'shape.textLines', slideIndex: index, shapeId: String(id), lines: textLines },
      ]);
      if (builder.parts.get(partPath) === before) continue;
      report(name, `text of shape ${id} on slide ${index + 1}`, 'came back changed');
      builder.parts.set(partPath, before);
    }
  }
}

function typeAtRandom(name: string, file: Uint8Array, deck: DeckModel): void {
  const random = randomBelow(file.length);
  const parts = new LazyPartMap(file);
  for (const { index, shapes } of deck.slides.slice(0, 12)) {
    for (const { id, textLines, elementTag } of shapes) {
      if (!textLines?.length || elementTag !== 'p:sp' || id >= 1_500_000_000) continue;
      const lines = Array.from({ length: 3 }).reduce<readonly SlideTextLine[]>(
        before => editedAtRandom(before, random),
        textLines,
      );
      const edited = copyParts(parts);
      const at = { slideIndex: index, shapeId: String(id) };
      runBatch(new PptxBuilder(edited), [{ type: 'shape.textLines', ...at, lines }]);
      const reader = new DeckReader(edited, { mediaBytes: true });
      const stored = reader.slide(index).shapes.find(shape => shape.id === id)?.textLines ?? [];
      // Text that came from another paragraph takes on what that one leaves open.
      const withLooks = lines.length === textLines.length;
      if (shownText(stored, withLooks) !== shownText(lines, withLooks))
        report(name, `text of shape ${id} on slide ${index + 1}`, 'is not what was typed');
    }
  }
}

/** Effects, films and sounds whose shape or paragraph their slide doesn't have. */
function lostTargets({ slides }: DeckModel): readonly string[] {
  return slides.flatMap(({ index, shapes, animations = [], clips = [] }) => {
    const isThere = ({ shapeId, paragraphs }: (typeof animations)[number]) => {
      const shape = shapes.find(({ id }) => id === shapeId);
      return shape && (!paragraphs || paragraphs[1] < (shape.textLines?.length ?? 0));
    };
    const effects = animations.filter(each => !isThere(each)).map(({ shapeId }) => shapeId);
    const players = clips.filter(({ shapeId }) => !shapes.some(({ id }) => id === shapeId));
    return [...effects, ...players.map(({ shapeId }) => shapeId)].map(
      id => `shape ${id} on slide ${index + 1}`,
    );
  });
}

async function edit(name: string, what: string, file: Uint8Array, deck: DeckModel): Promise<void> {
  const { edit: operationsFor, holds, spoils } = scenarios[what]!;
  const operations = operationsFor(deck);
  if (!operations?.length) return;
  const path = join(temporary, `${++counts.edits}.pptx`);
  const { bytes } = await applyPptxEdits(file, operations as never, { stamp });
  const after = opened(bytes);
  if (holds?.(after, deck) === false) report(name, what, 'the edit is gone after opening again');
  const [spoilt] = spoils?.(new LazyPartMap(file), new LazyPartMap(bytes)) ?? [];
  if (spoilt) report(name, what, spoilt);
  const lost = lostTargets(after);
  if (lost.length > lostTargets(deck).length) report(name, what, `plays on what is gone: ${lost[0]}`);
  if (!values.check) return;
  writeFileSync(path, bytes);
  counts.checks++;
  const original = join(folder!, name);
  const found = await checked(path, '--against', original);
  rmSync(path);
  // A copy of something that was at fault before is no new fault.
  const known = new Set(found.length > 0 ? await checked(original) : []);
  const fresh = found.filter(line => !known.has(line));
  if (fresh.length > 0) report(name, what, fresh.slice(0, 4).join('\n    '));
}

/** What the checker says of a package, without the names of parts. */
async function checked(...args: readonly string[]): Promise<string[]> {
  try {
    await run(values.check!, args, { maxBuffer: 1e8 });
    return [];
  } catch (error) {
    const lines = (error as { stdout?: string }).stdout?.trim().split('\n') ?? [String(error)];
    return lines
      .filter(line => !/^\d+ packages|and \d+ more$/.test(line))
      .map(line => line.replace(/^.*?\.xml: /, '').replace(/-?\d+/g, '…'));
  }
}

const jobs: (() => Promise<void>)[] = [];
for (const name of readdirSync(folder).sort()) {
  const file = readFileSync(join(folder, name));
  let deck: DeckModel;
  try {
    deck = opened(file);
  } catch (error) {
    console.log(`${name}: not read (${(error as Error).message})`);
    continue;
  }
  // What a person would be told isn't a fault: the chart's cells hold a formula, say.
  const failed = (what: string) => (error: Error) => {
    if (!(error instanceof UserFacingError)) report(name, what, error.message);
  };
  if (!values.only) {
    jobs.push(async () => sendTextsBack(name, file, deck));
    jobs.push(async () => typeAtRandom(name, file, deck));
  }
  for (const what of Object.keys(scenarios)) {
    if (values.only && !what.includes(values.only)) continue;
    jobs.push(() => edit(name, what, file, deck).catch(failed(what)));
  }
}
const workers = Array.from({ length: 8 }, async () => {
  for (let job = jobs.shift(); job !== undefined; job = jobs.shift()) await job();
});
await Promise.all(workers);
rmSync(temporary, { recursive: true });
console.log(
  `${counts.texts} paragraphs sent back, ${counts.edits} edits saved, ${counts.checks} checked; ${findings} findings`,
);
process.exitCode = findings > 0 ? 1 : 0;
