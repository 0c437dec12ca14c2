// The sections of a deck as edits name them.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { Section } from '#pptx/edit/presentation/sections.ts';

export const sectionsOf = ({ sections = [] }: DeckModel): readonly Section[] =>
  sections.map(({ id, name, slides }) => ({ id, name, slideCount: slides.length }));

export const divide = (sections: readonly Section[]): DeckOperation => ({
  type: 'deck.sections',
  slideIndex: 0,
  sections,
});

/** Where a slide is, or would be; 0 in a deck without sections. */
export const sectionAt = ({ sections = [] }: DeckModel, slide: number): number =>
  Math.max(
    0,
    sections.findIndex(({ slides }) => slides.includes(slide)),
  );

/** Has `count` slides in one of the sections, once `gone` ones have left theirs; nothing where all keep their number. */
export function joinSection(
  deck: DeckModel,
  gone: readonly number[],
  count: number,
  joined: number,
): DeckOperation[] {
  const { sections = [] } = deck;
  const next = sections.map(({ id, name, slides }, at) => {
    const left = slides.filter(slide => !gone.includes(slide)).length;
    return { id, name, slideCount: at === joined ? left + count : left };
  });
  const isSame = sections.every(({ slides }, at) => slides.length === next[at]!.slideCount);
  return isSame ? [] : [divide(next)];
}
