// `node tools/survey/compare-thumbnails.ts FOLDER [--only TEXT] [--out FOLDER]`: draws the first slide of every
// presentation and tells how alike it is to the thumbnail that the file brings along. With `--out`, both stand side by
// side in a picture for each file.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseArgs } from 'node:util';
import sharp from 'sharp';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { DeckScenes } from '#render/slides/slide-scenes.ts';
import { compareFirstSlide } from './first-slide.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { only: { type: 'string', default: '' }, out: { type: 'string' } },
});
const folder = positionals[0];
if (!folder) {
  console.error('node tools/survey/compare-thumbnails.ts FOLDER [--only TEXT] [--out FOLDER]');
  process.exit(2);
}
if (values.out) mkdirSync(values.out, { recursive: true });

interface Compared {
  readonly name: string;
  readonly alike: number;
  readonly hasChart: boolean;
}

async function compare(name: string): Promise<Compared | undefined> {
  const bytes = new Uint8Array(readFileSync(join(folder!, name)));
  const deck = parsePptx(bytes, { mediaBytes: true });
  const first = await compareFirstSlide(bytes, deck, new DeckScenes(deck, nodeMeasurer()));
  if (!first) return undefined;
  const { picture, thumbnail, alike } = first;
  if (values.out) await putTogether(picture, thumbnail, join(values.out, `${basename(name)}.png`));
  return { name, alike, hasChart: showsChart(deck) };
}

const showsChart = (deck: DeckModel): boolean =>
  deck.slides[0]?.shapes.some(shape => shape.shapeType === 'CHART') ?? false;

async function putTogether(ours: Uint8Array, reference: Uint8Array, file: string): Promise<void> {
  const height = 360;
  const [left, right] = await Promise.all(
    [ours, reference].map(each => sharp(each).resize({ height }).png().toBuffer({ resolveWithObject: true })),
  );
  const width = left!.info.width + right!.info.width + 8;
  const both = sharp({ create: { width, height, channels: 3, background: '#ff00ff' } }).composite([
    { input: left!.data, left: 0, top: 0 },
    { input: right!.data, left: left!.info.width + 8, top: 0 },
  ]);
  writeFileSync(file, await both.png().toBuffer());
}

const names = readdirSync(folder).filter(
  name => /\.(?:pp[ts]|pot)[xm]$/i.test(name) && name.includes(values.only),
);
const compared: Compared[] = [];
for (const name of names) {
  try {
    const result = await compare(name);
    if (result) compared.push(result);
  } catch (error) {
    console.log(`failed  ${name}: ${(error as Error).message}`);
  }
}
compared.sort((one, other) => one.alike - other.alike);
for (const { name, alike, hasChart } of compared) {
  console.log(`${alike.toFixed(3)}  ${name}${hasChart ? ' (chart)' : ''}`);
}
const plain = compared.filter(each => !each.hasChart).map(each => each.alike);
const share = (least: number) => plain.filter(alike => alike >= least).length;
console.log(
  `${plain.length} without a chart: ${share(0.85)} at 0.85 or more, ${share(0.95)} at 0.95 or more`,
);
