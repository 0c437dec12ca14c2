// Slide pictures for the whole application: drawn on the threads that work on documents, kept in its own folder.
import { join } from 'node:path';
import type { Schemes } from '#shell/shell.ts';
import { drawSlides } from './draw-slides.ts';
import { pictureAddress, servePictures } from './preview-scheme.ts';
import { prunePictures } from './prune-pictures.ts';
import { SlidePictures } from './slide-pictures.ts';

const limits = { maxDecks: 200, maxAgeMs: 60 * 24 * 60 * 60 * 1000 };

export interface Previews {
  readonly pictures: SlidePictures;
  /** The address of a slide's picture for a page; nothing where there is none. */
  address(path: string, slide?: number): Promise<string | null>;
  /** Once the first window can be used. */
  afterStart(): Promise<void>;
}

export function installPreviews(schemes: Schemes, dataFolder: string): Previews {
  const root = join(dataFolder, 'slide-pictures');
  const pictures = new SlidePictures(root, drawSlides);
  servePictures(schemes, root);
  return {
    pictures,
    async address(path, slide) {
      const file = await pictures.file(path, slide);
      return file === undefined ? null : pictureAddress(schemes, root, file);
    },
    afterStart: () => prunePictures(root, limits),
  };
}
