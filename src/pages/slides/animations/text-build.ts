// How the text of a shape comes with an effect, told by the effects of its parts.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { TextBuild } from '#pptx/edit/animations/build-text.ts';

/** `block` holds the effects that play as one. */
export function textBuildOf(block: readonly AnimationEffect[], shape: SlideShape | undefined): TextBuild {
  const parts = block.flatMap(({ paragraphs, start }) => (paragraphs ? [{ at: paragraphs[0], start }] : []));
  const [first, ...others] = parts;
  if (!first) return { by: 'whole' };
  const leading = [first, ...others.filter(({ start }) => start !== 'withPrevious')];
  const levelOf = ({ at }: { readonly at: number }) => 1 + (shape?.textLines?.[at]?.level ?? 0);
  const areTogether = leading.length === 1 && others.some(part => levelOf(part) === 1);
  return {
    by: areTogether ? 'together' : Math.min(5, Math.max(...leading.map(levelOf))),
    reversed: parts.at(-1)!.at < first.at,
    withShape: parts.length < block.length,
  };
}
