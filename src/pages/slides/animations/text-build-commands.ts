// Whether the text of a shape comes all at once or paragraph by paragraph, and what else is set about an effect.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { blockAt } from '#pptx/animations/blocks.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chosenEffects, type PlacedEffect } from './chosen-effects.ts';
import { askForOptions } from './effect-options.ts';
import { previewChosen } from './preview-chosen.ts';
import { textBuildOf } from './text-build.ts';

/**
 * What both commands need to know about one effect and the shape that it moves.
 */
interface EffectFacts {
  readonly view: SlideTools;
  readonly chosen: PlacedEffect;
  /**
   * Undefined when no shape in the slide's list has the id that the effect names.
   */
  readonly shape: SlideShape | undefined;
  readonly enabled: boolean;
}

/**
 * Takes only the first of the chosen effects. On masters the list is empty, so `chosen` is
 * undefined and there are no facts at all.
 */
function chosenEffect(view: SlideTools): EffectFacts | undefined {
  const [chosen] = view.showsMasters ? [] : chosenEffects(view);
  const shape = view.slide?.shapes.find(({ id }) => id === chosen?.effect.shapeId);
  return chosen && { view, chosen, shape, enabled: canChangeAnimations(view) };
}

/** Whether something of a shape is seen around its text. */
const isSeen = ({ fill, outline }: SlideShape) =>
  (fill !== undefined && fill.type !== 'none') || outline?.color !== undefined;

/** Whether each paragraph comes on its own. */
function isApart({ view, chosen, shape }: EffectFacts): boolean {
  // An effect of a text by paragraphs is spread over several entries, so the whole block around
  // the chosen one is judged. `blockAt` gives its first place and the place behind its last, just
  // what `slice` takes.
  const effects = view.slide?.animations ?? [];
  // Anything but 'whole' counts, a paragraph level as well as 'together'. A block in which no
  // effect names paragraphs is 'whole'.
  return textBuildOf(effects.slice(...blockAt(effects, chosen.place)), shape).by !== 'whole';
}

/**
 * Switches between the text as a whole and its paragraphs of the first level, then plays the
 * result.
 */
async function turn(facts: EffectFacts): Promise<void> {
  const { view, chosen, shape } = facts;
  const { place } = chosen;
  // The shape gets a part of its own only if a fill or an outline is seen around the text. With
  // neither, that step would play with nothing to see.
  const build = isApart(facts)
    ? { by: 'whole' as const }
    : { by: 1, withShape: shape ? isSeen(shape) : false };
  await view.edit([{ type: 'animation.text', slideIndex: view.current, place, ...build }]);
  // Waits for the edit, because the preview asks anew which effects are chosen and the edit may
  // have changed how many there are.
  await previewChosen(view);
}

/**
 * Empty lines don't count: "A", "", "B" are two paragraphs and can come one by one, while "A", ""
 * is one and can't.
 */
const hasParagraphs = (shape: SlideShape | undefined) =>
  (shape?.textLines ?? []).filter(({ text }) => text !== '').length > 1;

export const textBuildTable = commandTable(
  chosenEffect,
  [
    {
      id: 'animation.byParagraph',
      label: tr('By Paragraph'),
      icon: 'TextParagraph',
      // The check mark does not depend on `enabled`, so a text that is already split shows it even
      // where it can't be changed.
      now: facts => ({ enabled: facts.enabled && hasParagraphs(facts.shape), checked: isApart(facts) }),
      run: turn,
    },
    {
      id: 'animation.options',
      label: tr('More Options…'),
      icon: 'Settings',
      // States no condition of its own here, and passes the shape on even when it is undefined.
      run: ({ view, shape }) => askForOptions(view, shape),
    },
  ],
  {
    ribbon: {
      animations: [
        {
          label: tr('Animation'),
          controls: [toggle('animation.byParagraph', true), button('animation.options', true)],
        },
      ],
    },
  },
);
