// A new presentation in the design of another one: its masters, layouts and theme, without its slides.
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { runOperations } from './edit-deck.ts';

const slidesOf = (file: Uint8Array) => new PptxBuilder(new LazyPartMap(file)).getSlidePartPaths();

/** The operations count slides as if there were none of the template's; new ones come first, those go last. */
export async function deckOnTemplate(
  template: Uint8Array,
  operations: readonly PptxEditOperation[],
  by: string,
): Promise<Uint8Array> {
  const old = new Set(slidesOf(template));
  const edited = await runOperations(template, operations, by);
  const paths = slidesOf(edited);
  if (paths.every(path => old.has(path))) throw new Error('Add at least one slide with deck.insertSlide.');
  const deletedSlideIndexes = paths.flatMap((path, index) => (old.has(path) ? [index] : []));
  if (deletedSlideIndexes.length === 0) return edited;
  const deletion = { type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes };
  return (await applyPptxEdits(edited, [deletion], { stamp: { at: new Date(), by } })).bytes;
}
