// Pictures of all slides: they arrive one by one and go into a new folder, as `Slide1.png` and so on.
import { randomUUID } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { isScene } from '#painting/scene/scene-check.ts';
import type { ExportAnswer, SlidePicture, TargetAnswer, TargetQuestion } from '#shared/channels/export.ts';
import type { WindowId } from '#shell/shell.ts';
import type { Scene } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { exportFormats, formatOfName } from './formats.ts';
import { type ExportTargets, refused } from './targets.ts';

const formats = ['png', 'jpeg', 'gif', 'bmp', 'svg'] as const;
const mostSlides = 99_999;
/**
 * Folders that were chosen and still wait for their last picture.
 */
const mostWaiting = 16;

interface Folder {
  readonly path: string;
  readonly extension: string;
}

/**
 * Works in two steps joined by a token: choose makes the folder and remembers it, then write looks
 * it up for each picture until the last. While writing, the page names only token and number,
 * never a path.
 */
export class SlidePictures {
  readonly #targets: ExportTargets;
  readonly #draw: (page: Scene) => Promise<Uint8Array>;
  readonly #folders = new Map<string, Folder>();

  constructor(targets: ExportTargets, draw: (page: Scene) => Promise<Uint8Array>) {
    this.#targets = targets;
    this.#draw = draw;
  }

  /** The chosen name becomes that of the folder, its extension that of the pictures. */
  async choose(window: WindowId, question: TargetQuestion): Promise<TargetAnswer> {
    const target = await this.#targets.choose(window, question, formats, tr('Save Slides as Pictures'));
    if (!target.ok) return target;
    const format = formatOfName(target.filePath, formats);
    // `Talk.png` asks for a folder `Talk`.
    const path = await newFolder(target.filePath.slice(0, -extname(target.filePath).length));
    const token = randomUUID();
    // A Map keeps the order of insertion, so its first key is the oldest. A seventeenth choice
    // pushes out the first, whose later pictures are then refused; its folder stays on disk.
    if (this.#folders.size >= mostWaiting) this.#folders.delete(this.#folders.keys().next().value!);
    this.#folders.set(token, { path, extension: exportFormats[format]!.extensions[0]! });
    return { ok: true, token, format };
  }

  /** Answers the folder. */
  async write({ token, number, page, data, isLast }: SlidePicture): Promise<ExportAnswer> {
    const folder = this.#folders.get(token);
    if (!folder) return refused(tr('No folder was chosen for these pictures.'));
    // The number becomes part of a file name, so only whole numbers from 1 to 99,999 are taken.
    const isNumber = Number.isSafeInteger(number) && number >= 1 && number <= mostSlides;
    // Only SVG is drawn here, from a valid scene; otherwise the bytes must come with the message.
    const isDrawn = folder.extension === 'svg' && isScene(page);
    const bytes = isDrawn ? await this.#draw(page) : data;
    if (!isNumber || !(bytes instanceof Uint8Array) || bytes.length === 0) {
      return refused(tr('The picture is empty or too large.'));
    }
    // Refused pictures leave the token in use; the last accepted one ends it before its file is
    // written.
    if (isLast) this.#folders.delete(token);
    await writeAtomically(join(folder.path, `Slide${number}.${folder.extension}`), bytes);
    return { ok: true, filePath: folder.path };
  }
}

/** The folder is always a new one, so that no picture of another presentation is written over. */
async function newFolder(wanted: string): Promise<string> {
  // Only the parents are made recursively. A recursive mkdir doesn't fail on a folder that exists,
  // and the loop below needs that failure.
  await mkdir(dirname(wanted), { recursive: true });
  // Tries `Talk`, then `Talk 2`, `Talk 3`. Making the folder is itself the test, so two exports
  // can't both take the same one between a look and a mkdir.
  for (let copy = 1; ; copy++) {
    const path = copy === 1 ? wanted : `${wanted} ${copy}`;
    try {
      await mkdir(path);
      return path;
    } catch (error) {
      // Any other error, such as a missing permission, would come back for each name and keep the
      // loop going forever.
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}
