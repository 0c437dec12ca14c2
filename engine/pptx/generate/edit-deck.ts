// A list of edits on the file of a presentation, where no window shows it.
import { changedNothing } from '#core/checks/edit-list.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { InvalidEdits } from '#pptx/edit/batch/check-batch.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { withSlideIndexes } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { footersOfNewSlides } from '#pptx/edit/slides/footers.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { unknownPlaceholderKeys } from './layouts/placeholder-keys.ts';

const opened = (file: Uint8Array) => new PptxBuilder(new LazyPartMap(file));

/** The new file; slides that it adds show at their edge what the others show. `tell` hears as of `runOperations`. */
export async function editDeck(
  file: Uint8Array,
  operations: readonly PptxEditOperation[],
  by: string,
  tell?: (note: string) => void,
): Promise<Uint8Array> {
  const edited = await runOperations(file, operations, by, tell);
  const has = (name: string) => operations.some(({ type }) => type === name);
  // A copy of a slide without footers has none either.
  if (!has('deck.insertSlide') || has('deck.duplicateSlide')) return edited;
  const footers = footersOfNewSlides(parsePptx(file), parsePptx(edited));
  if (footers.length === 0) return edited;
  return (await applyPptxEdits(edited, footers, { stamp: { at: new Date(), by } })).bytes;
}

/** The new file. `tell` hears of operations that changed nothing, such as a replacement of a text that isn't there. */
export async function runOperations(
  file: Uint8Array,
  asked: readonly PptxEditOperation[],
  by: string,
  tell: (note: string) => void = () => {},
): Promise<Uint8Array> {
  const operations = withSlideIndexes(asked);
  const problems = unknownPlaceholderKeys(opened(file), operations);
  if (problems.length > 0) throw new Error([...problems, 'No changes were saved.'].join('\n'));
  const onIdle = (place: number) => tell(changedNothing('operations', place, operations[place]?.type));
  const options = { isStrict: true, stamp: { at: new Date(), by }, onIdle };
  try {
    return (await applyPptxEdits(file, operations, options)).bytes;
  } catch (cause) {
    const { message } = cause as Error;
    // Faults that are found before anything runs name their places themselves.
    const place = cause instanceof InvalidEdits ? '' : `${placeOfFailure(file, operations)}: `;
    throw new Error(`${place}${message} — no changes were saved.`, { cause });
  }
}

/** The first operation that fails after those before it. */
function placeOfFailure(file: Uint8Array, operations: readonly PptxEditOperation[]): string {
  const fails = (count: number) => {
    try {
      runBatch(opened(file), operations.slice(0, count));
      return false;
    } catch {
      return true;
    }
  };
  let [works, failing] = [0, operations.length];
  while (failing - works > 1) {
    const middle = (works + failing) >> 1;
    if (fails(middle)) failing = middle;
    else works = middle;
  }
  return `operations[${failing - 1}] (${operations[failing - 1]?.type})`;
}
