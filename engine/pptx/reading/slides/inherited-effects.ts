// What moves on a slide because its layout or master says so: their own graphics, and the slide's placeholders.
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { readEffects } from '#pptx/animations/read-effects.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { type PlaceholderSource, placeholdersOf } from '#pptx/reading/placeholders/placeholder-source.ts';
import { nonVisual } from '#pptx/reading/shapes/identity.ts';
import { childInAny } from '#pptx/stored/markup/chosen-content.ts';
import type { LayoutLayer, MasterLayer } from './layers.ts';

/** A slide as far as it is read. */
interface ReadSlide {
  readonly tree: XmlNode | undefined;
  readonly shapes: readonly SlideShape[];
  /**
   * Takes away the graphics of both layers, but not the effects that reach the slide's
   * placeholders.
   */
  readonly hidesGraphics: boolean;
}

/** They play before the slide's own effects, those of the master first. */
export function inheritedEffects(layout: LayoutLayer, slide: ReadSlide): readonly AnimationEffect[] {
  const { master } = layout;
  if (![master, layout].some(({ root }) => root && childInAny(root, 'timing'))) return [];
  const { context, below } = layout.surroundings(layout.context);
  // Links each placeholder of the slide to the one it fills in the layout or else in the master;
  // `effectsOf` follows these links.
  const filled = placeholdersOf(slide.tree, context, below, master.styles);
  // A hidden layer hands over an empty list of graphics: effects on those find no target and drop
  // out, while effects on placeholders stay.
  const on = (layer: MasterLayer | LayoutLayer, name: 'master' | 'layout', isHidden: boolean) =>
    effectsOf(layer, name, isHidden ? [] : layer === master ? master.shapes : layout.ownShapes, {
      ...slide,
      filled,
    });
  return [
    ...on(master, 'master', slide.hidesGraphics || layout.hidesMaster),
    ...on(layout, 'layout', slide.hidesGraphics),
  ];
}

const idOf = (node: XmlNode) => Number(attr(child(nonVisual(node), 'cNvPr'), 'id'));

/**
 * An effect on a graphic is kept with its own shape id and marked with the layer. One on a
 * placeholder is repeated for each placeholder of the slide that fills it, under that one's id and
 * without a layer.
 */
function effectsOf(
  { root, context, placeholders }: MasterLayer | LayoutLayer,
  layer: 'master' | 'layout',
  graphics: readonly SlideShape[],
  { shapes, filled }: Pick<ReadSlide, 'shapes'> & { readonly filled: readonly PlaceholderSource[] },
): readonly AnimationEffect[] {
  if (!root) return [];
  const effects = readEffects(root, context.colors).filter(({ trigger }) => trigger === undefined);
  return blocksOf(effects).flatMap(block => {
    // A block is never empty, and its effects share the shape and agree on having paragraphs, so
    // the first speaks for all.
    const { shapeId, paragraphs } = block[0]!;
    const placeholder = placeholders.find(({ node }) => idOf(node) === shapeId);
    if (!placeholder) {
      const isShown = graphics.some(({ id, isPlaceholder }) => id === shapeId && !isPlaceholder);
      return isShown ? block.map(effect => ({ ...effect, layer })) : [];
    }
    const levels = levelsOf(placeholder);
    // For a layout's placeholder one step down is enough. A master's is one step down when the
    // layout has no counterpart, otherwise two.
    const fills = ({ below }: PlaceholderSource) => below === placeholder || below?.below === placeholder;
    return filled.filter(fills).flatMap(({ node }) => {
      const id = idOf(node);
      if (!paragraphs) return block.map(effect => ({ ...effect, shapeId: id }));
      // The prompt has a paragraph for each level; those of the slide come in their own order.
      const lines = shapes.find(shape => shape.id === id)?.textLines ?? [];
      // With prompt levels 0 and 1, a line of level 3 is capped to 1 and takes the effects of the
      // second prompt paragraph. `index` counts empty lines too, so it remains the paragraph's
      // place in the shape.
      return lines.flatMap(({ level, text }, index) =>
        text === ''
          ? []
          : block
              .filter(effect => (levels[effect.paragraphs![0]] ?? 0) === Math.min(level, Math.max(...levels)))
              .map((effect): AnimationEffect => ({ ...effect, shapeId: id, paragraphs: [index, index] })),
      );
    });
  });
}

/** Neighbors that bring the paragraphs of one text belong together; all others stand alone. */
function blocksOf(effects: readonly AnimationEffect[]): readonly (readonly AnimationEffect[])[] {
  const blocks: AnimationEffect[][] = [];
  for (const effect of effects) {
    // Only the latest effect is compared, so one on another shape in between splits the effects of
    // a text into two blocks.
    const last = blocks.at(-1)?.at(-1);
    if (effect.paragraphs && last?.paragraphs && last.shapeId === effect.shapeId) blocks.at(-1)!.push(effect);
    else blocks.push([effect]);
  }
  return blocks;
}

/**
 * The index is the paragraph's place in the prompt, the value its level from 0; a paragraph that
 * states none counts as 0.
 */
const levelsOf = ({ node }: PlaceholderSource): readonly number[] =>
  (child(node, 'txBody')?.children ?? [])
    .filter(({ name }) => name === 'p')
    .map(paragraph => Number(attr(child(paragraph, 'pPr'), 'lvl') || 0));
