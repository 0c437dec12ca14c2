// Comments of old slides become discussions, as if somebody had begun them in the editor.
import type { PptSlide } from '#legacy/presentation/read/deck.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';

const initialsOf = (name: string): string =>
  name
    .split(/\s+/)
    .map(word => word.charAt(0))
    .join('')
    .toUpperCase();

/** The file itself when no slide has any. */
export function withComments(pptx: Uint8Array, slides: readonly PptSlide[]): Uint8Array {
  const operations = slides.flatMap(({ comments }, slideIndex) =>
    comments.map(({ author, initials, text, created, pos }): DeckOperation => {
      const name = author.trim() || 'Author';
      return {
        type: 'comment.add',
        slideIndex,
        text,
        author: { name, initials: initials.trim() || initialsOf(name) },
        unit: 'emu',
        place: { left: pos.x, top: pos.y },
        ...(created && { created }),
      };
    }),
  );
  if (operations.length === 0) return pptx;
  const parts = new LazyPartMap(pptx);
  runBatch(new PptxBuilder(parts), operations);
  return writePackage(parts);
}
