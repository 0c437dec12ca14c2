// What a person waits for in documents with many photos: the first page or rows, from the file on the disk, beside copying the
// file's bytes once; and a save until the file is durable, beside writing these bytes.
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { OfficePackage } from '#core/package/office-package.ts';
import { partialFile } from '#core/zip/distant-data.ts';
import { piecesOf } from '#core/zip/pieced-file.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { KeptParts } from '#main/pages/messages/kept-parts.ts';
import { openedPackage } from '#pages/shared/editor/opened-package.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { photoFile } from '#test-support/documents/photo-files.ts';
import { readWorkbook } from '#xlsx/read/workbook.ts';

const ROUNDS = 7;
/** So many times the floor are asked for. */
const most = 3;

/** As much of an editor as its first picture needs. */
const openers = {
  docx(source: OfficePackage) {
    const pages = new WordPages(parseDocx(source), nodeMeasurer());
    pages.layOut(() => true);
    pages.shownScene(0);
  },
  xlsx: readWorkbook,
} as const;

async function medianMs(work: () => unknown): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const since = performance.now();
    await work();
    times.push(performance.now() - since);
  }
  return times.sort((one, other) => one - other)[ROUNDS >> 1]!;
}

/** Tells all figures, and whether everything comes as soon as asked. */
export async function comparePhotos(megabytes = 100): Promise<boolean> {
  const random = seededRandom(17);
  const photo = () => new Uint8Array(new Uint32Array(2 ** 18).map(() => random() * 2 ** 32).buffer);
  const photos = Array.from({ length: megabytes }, photo);
  const folder = await mkdtemp(join(tmpdir(), 'photos-'));
  let isAsFast = true;
  try {
    for (const kind of ['docx', 'xlsx'] as const) {
      const file = photoFile(kind, photos, 'png');
      const path = join(folder, `photos.${kind}`);
      await writeFile(path, file);
      const parts = new KeptParts({ handle() {}, pageAddress: address => address });
      const open = async () => openedPackage({ file: parts.withoutPhotos(kind, await readBytes(path))! });
      const opened = await open();
      const save = async () =>
        writeAtomically(path, piecesOf(parts.complete(kind, partialFile(await opened.toFile()))));
      const figures = [
        {
          what: 'opening',
          ms: await medianMs(async () => openers[kind](await open())),
          beside: 'copying its bytes',
          floor: await medianMs(() => file.slice()),
        },
        {
          what: 'saving',
          ms: await medianMs(save),
          beside: 'writing its bytes',
          floor: await medianMs(() => writeFile(path, file, { flush: true })),
        },
      ];
      for (const { what, ms, beside, floor } of figures) {
        const ratio = ms / floor;
        console.log(
          `${what} ${megabytes} MB of photos (${kind}): ${ms.toFixed(0)} ms; ${beside}: ${floor.toFixed(0)} ms, ${ratio.toFixed(2)} times (asked: ${most})`,
        );
        isAsFast &&= ratio <= most;
      }
    }
  } finally {
    await rm(folder, { recursive: true });
  }
  return isAsFast;
}
