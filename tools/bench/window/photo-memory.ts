// What a document with many photos costs in memory, beside its file: while it is open, and while it is saved.
import { statSync, writeFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { type PhotoKind, photoFile } from '#test-support/documents/photo-files.ts';
import { heldMemory, mostHeld } from './held-memory.ts';
import { closedDocuments } from './opened-documents.ts';
import { PlainWindow } from './plain-window.ts';

const photos = 175;
/** So many times the file are asked for. */
const most = 2;
/** Until the photos in view have come, and nothing goes on behind them. */
const restMs = 5000;
/** Decks had held another file for each save. */
const saves = 2;

/** Tells all figures, and whether they stay within what is asked. */
export async function comparePhotoMemory(): Promise<boolean> {
  const taken = await photoTaken();
  let isWithin = true;
  for (const kind of ['docx', 'xlsx', 'pptx'] as const) {
    const file = photoFile(
      kind,
      Array.from({ length: photos }, (_, at) => numbered(taken, at)),
    );
    const { open, saving } = await memoryInWindow(kind, photoFile(kind, [taken]), file);
    const megabytes = (file.length / 1e6).toFixed(0);
    console.log(
      `${megabytes} MB of photos (${kind}) hold ${open.toFixed(2)} times the file in memory, and ${saving.toFixed(2)} times while they are saved (asked: ${most})`,
    );
    isWithin &&= Math.max(open, saving) <= most;
  }
  return isWithin;
}

/** By how many files the memory of all processes grows; `small` has shown the editor beforehand. */
async function memoryInWindow(kind: PhotoKind, small: Uint8Array, file: Uint8Array) {
  const name = `Photos.${kind}`;
  const window = await PlainWindow.start({ [name]: small });
  try {
    const path = window.path(name);
    await sleep(restMs);
    await window.evaluate(closedDocuments);
    writeFileSync(path, file);
    await sleep(restMs);
    const before = heldMemory(window.processId);
    const grown = async (work: () => Promise<unknown>) =>
      ((await mostHeld(window.processId, work)) - before) / file.length;
    const open = await grown(async () => {
      await window.evaluate(clickRecent, path);
      await sleep(restMs);
    });
    const saving = await grown(async () => {
      for (let save = 0; save < saves; save++) {
        await (kind === 'pptx' ? window.command('m') : window.press('7', 55));
        await (kind === 'xlsx' && window.press('Enter', 13));
        await sleep(500);
        await saved(window, path);
      }
    });
    return { open, saving };
  } finally {
    await window.close();
  }
}

/** Another file takes the place of the one before. */
async function saved(window: PlainWindow, path: string): Promise<void> {
  const before = statSync(path).ino;
  await window.command('s');
  while (statSync(path).ino === before) await sleep(50);
  await sleep(1000);
}

/** Runs in the page. */
function clickRecent(path: string): void {
  document.querySelector<HTMLElement>(`.recent-document[data-choice="${CSS.escape(path)}"]`)!.click();
}

/** Twelve million points with some noise, as a camera gives them. */
async function photoTaken(): Promise<Uint8Array> {
  const [width, height, channels] = [4000, 3000, 3] as const;
  const random = seededRandom(23);
  const points = new Uint8Array(width * height * channels).map(() => 110 + random() * 18);
  return sharp(points, { raw: { width, height, channels } }).jpeg({ quality: 93 }).toBuffer();
}

/** Readers pass over what follows a photo's end. */
function numbered(photo: Uint8Array, number: number): Uint8Array {
  const copy = new Uint8Array(photo.length + 4);
  copy.set(photo);
  new DataView(copy.buffer).setUint32(photo.length, number);
  return copy;
}
