// Whether transitions and effects read the same after they were written.
import { isDeepStrictEqual } from 'node:util';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';

/** The slides with either of them: how many came back the same, and how many there are; nothing without any. */
export function writtenTiming(
  bytes: Uint8Array,
  { slides }: DeckModel,
): readonly [equal: number, compared: number] | undefined {
  const moving = slides.filter(({ transition, animations }) => transition || animations);
  if (moving.length === 0) return undefined;
  const builder = PptxBuilder.fromBuffer(bytes);
  const written = moving.filter(({ index: slideIndex, transition, animations }) => {
    try {
      const { advanceOnClick = true } = transition ?? {};
      runBatch(builder, [
        { type: 'slide.transition', slideIndex, advanceOnClick },
        ...(animations ? [{ type: 'animation.change' as const, slideIndex, places: [] }] : []),
      ]);
      return true;
    } catch {
      // Timing that can be played but not changed.
      return false;
    }
  });
  const after = parsePptx(builder.parts).slides;
  const isSame = ({ index, transition, animations }: DeckModel['slides'][number]) =>
    isDeepStrictEqual([transition, animations], [after[index]?.transition, after[index]?.animations]);
  return [written.filter(isSame).length, moving.length];
}
