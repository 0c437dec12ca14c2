// `node tools/survey/compare-thumbnails.ts FILES OR FOLDERS… [--only TEXT] [--out FOLDER]`: draws the first slide or page of
// presentations, Word documents and their templates, and tells how alike it is to the thumbnail that the file brings
// along. With `--out`, both stand side by side in a picture for each file.
import { globSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, extname, join } from 'node:path';
import { parseArgs } from 'node:util';
import sharp from 'sharp';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { engines } from '#tools/picture/engines.ts';
import { convertedFile, isOldKind } from './old-file.ts';
import { compareThumbnail } from './thumbnail.ts';

/**
 * Scores each document by how alike its first slide or page is to its own thumbnail, and prints
 * the scores by kind, the least alike first. `compare` does the work for one file: it converts old
 * formats, draws through the engine of that kind, and writes the pair as a picture if a folder was
 * given. A file that yields no comparison is left out of the counts. One that throws is named, and
 * the rest go on.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { only: { type: 'string', default: '' }, out: { type: 'string' } },
});
if (positionals.length === 0) {
  console.error('node tools/survey/compare-thumbnails.ts FILES OR FOLDERS… [--only TEXT] [--out FOLDER]');
  process.exit(2);
}
// Made before the first file is compared, as `putTogether` writes straight into it.
if (values.out) mkdirSync(values.out, { recursive: true });

type Kind = 'presentation' | 'presentation with a chart in front' | 'Word document';

interface Compared {
  readonly name: string;
  readonly alike: number;
  readonly kind: Kind;
}

async function compare(file: string): Promise<Compared | undefined> {
  const stored = new Uint8Array(readFileSync(file));
  const ending = extname(file).slice(1).toLowerCase();
  // After a conversion `kind` is that of the new bytes, and it chooses the engine. `stored` stays
  // as it was, because the thumbnail is looked for in the original file.
  const { bytes, kind } = isOldKind(ending) ? convertedFile(stored, file) : { bytes: stored, kind: ending };
  const toScenes = await engines[kind]!();
  // The drawing is handed over as a function, so that scenes are made only when they are asked
  // for. One scene is requested, and the first is taken.
  const first = await compareThumbnail(stored, async () => (await toScenes(bytes, 1))[0]);
  if (!first) return undefined;
  const { picture, thumbnail, alike } = first;
  const name = basename(file);
  if (values.out) await putTogether(picture, thumbnail, join(values.out, `${name}.png`));
  return { name, alike, kind: kindOf(kind, bytes) };
}

function kindOf(ending: string, bytes: Uint8Array): Kind {
  // Matches docx, docm, dotx and dotm. What is left is parsed as a presentation.
  if (/^do[ct][xm]$/.test(ending)) return 'Word document';
  // Only the first slide is looked at, since that is the one compared. A deck without slides
  // counts as a plain presentation.
  const hasChart = parsePptx(bytes).slides[0]?.shapes.some(shape => shape.shapeType === 'CHART');
  return hasChart ? 'presentation with a chart in front' : 'presentation';
}

async function putTogether(ours: Uint8Array, reference: Uint8Array, file: string): Promise<void> {
  const height = 360;
  // Both get the same height, and each width follows from its own proportions.
  const [left, right] = await Promise.all(
    [ours, reference].map(each => sharp(each).resize({ height }).png().toBuffer({ resolveWithObject: true })),
  );
  // Eight pixels of the background show between the two: widths of 640 and 480 make 1128, with the
  // right picture starting at 648.
  const width = left!.info.width + right!.info.width + 8;
  const both = sharp({ create: { width, height, channels: 3, background: '#ff00ff' } }).composite([
    { input: left!.data, left: 0, top: 0 },
    { input: right!.data, left: left!.info.width + 8, top: 0 },
  ]);
  writeFileSync(file, await both.png().toBuffer());
}

/**
 * The filter of `--only` looks at the file's name without its folders, and holds for files named
 * directly too.
 */
const files = positionals
  .flatMap(place =>
    statSync(place).isDirectory()
      ? globSync(join(place, '**/*.{pptx,pptm,ppsx,ppsm,potx,potm,ppt,pps,pot,docx,docm,dotx,dotm}')).sort()
      : [place],
  )
  .filter(file => basename(file).includes(values.only));
const compared: Compared[] = [];
for (const file of files) {
  try {
    const result = await compare(file);
    if (result) compared.push(result);
  } catch (error) {
    console.log(`failed  ${basename(file)}: ${(error as Error).message}`);
  }
}
for (const [kind, group] of Map.groupBy(compared, each => each.kind)) {
  const sorted = group.sort((one, other) => one.alike - other.alike);
  console.log(`\n${kind}:`);
  for (const { name, alike } of sorted) console.log(`${alike.toFixed(3)}  ${name}`);
  // The shares overlap: scores of 0.80, 0.90 and 0.98 give 2 at 0.85 or more and 1 at 0.97 or
  // more.
  const share = (least: number) => sorted.filter(({ alike }) => alike >= least).length;
  console.log(`${sorted.length} compared: ${share(0.85)} at 0.85 or more, ${share(0.97)} at 0.97 or more`);
}
