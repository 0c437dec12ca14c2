// Whether the text of a shape comes all at once or paragraph by paragraph.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { previewSlide } from '#pages/slides/show/preview.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chosenEffects, type PlacedEffect } from './chosen-effects.ts';

interface TextBuildFacts {
  readonly view: SlidesView;
  readonly chosen: PlacedEffect;
  readonly enabled: boolean;
}

function effectOnText(view: SlidesView): TextBuildFacts | undefined {
  const [chosen] = view.showsMasters ? [] : chosenEffects(view);
  const shape = view.slide?.shapes.find(({ id }) => id === chosen?.effect.shapeId);
  const hasParagraphs = (shape?.textLines ?? []).filter(({ text }) => text !== '').length > 1;
  return chosen && hasParagraphs ? { view, chosen, enabled: canChangeAnimations(view) } : undefined;
}

async function turn({ view, chosen: { place, effect } }: TextBuildFacts): Promise<void> {
  const byParagraph = !effect.paragraphs;
  await view.edit(tr('Animation'), [
    { type: 'animation.text', slideIndex: view.current, place, byParagraph },
  ]);
  await previewSlide(view);
}

export const textBuildTable = commandTable(
  effectOnText,
  [
    {
      id: 'animation.byParagraph',
      label: tr('By Paragraph'),
      icon: 'TextParagraph',
      now: ({ chosen }) => ({ checked: chosen.effect.paragraphs !== undefined }),
      run: turn,
    },
  ],
  { ribbon: { animations: [{ label: tr('Animation'), controls: [toggle('animation.byParagraph', true)] }] } },
);
