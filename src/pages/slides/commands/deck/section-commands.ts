// Sections, which divide the slides of a long presentation.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { addSection, removeSection, type Section } from '#pptx/edit/presentation/sections.ts';
import { tr } from '#types/tr.ts';

export const sectionMenu: readonly string[] = [
  'section.rename',
  '',
  'section.remove',
  'section.removeSlides',
  'section.removeAll',
  '',
  'section.up',
  'section.down',
  '',
  'section.fold',
  'section.unfold',
];

const sectionsOf = ({ sections = [] }: DeckModel): readonly Section[] =>
  sections.map(({ id, name, slides }) => ({ id, name, slideCount: slides.length }));

const divide = (sections: readonly Section[]): DeckOperation => ({
  type: 'deck.sections',
  slideIndex: 0,
  sections,
});

/** The section that was pointed at, or else that of the slide in front. */
function chosenSection(view: SlidesView): number {
  const { sections = [] } = view.deck;
  return view.pointedSection ?? sections.findIndex(({ slides }) => slides.includes(view.current));
}

export function renameSection(view: SlidesView, section: number, name: string): void {
  const all = sectionsOf(view.deck);
  void view.edit(tr('Rename Section'), [divide(all.with(section, { ...all[section]!, name }))]);
}

/** The new section begins with the slide in front, and waits for its name. */
async function add(view: SlidesView): Promise<void> {
  const first = Math.min(...view.slideSelection);
  const sections = addSection(sectionsOf(view.deck), view.count, first, tr('Untitled Section'));
  await view.edit(tr('Add Section'), [divide(sections)]);
  view.sections.edit((view.deck.sections ?? []).findLastIndex(({ slides }) => slides[0] === first));
}

async function remove(view: SlidesView, withSlides: boolean): Promise<void> {
  const at = chosenSection(view);
  const section = view.deck.sections?.[at];
  if (!section) return;
  const left = removeSection(sectionsOf(view.deck), at, withSlides ? section.slides.length : 0);
  const gone: DeckOperation[] =
    withSlides && section.slides.length > 0
      ? [{ type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: section.slides }]
      : [];
  await view.edit(withSlides ? tr('Remove Section and Slides') : tr('Remove Section'), [
    ...gone,
    divide(left),
  ]);
}

/** The section changes places with its neighbor, slides and all. */
async function move(view: SlidesView, by: -1 | 1): Promise<void> {
  const { sections = [] } = view.deck;
  const at = chosenSection(view);
  const moved = sections[at]!;
  const others = sections.toSpliced(at, 1);
  const next = others.toSpliced(at + by, 0, moved);
  const order = next.flatMap(({ slides }) => slides);
  await view.edit(by < 0 ? tr('Move Section Up') : tr('Move Section Down'), [
    { type: 'deck.reorderSlides', slideIndex: 0, order },
    divide(sectionsOf({ ...view.deck, sections: next })),
  ]);
  view.showSlide(order.indexOf(moved.slides[0] ?? 0));
}

export const sectionCommands: CommandArea = view => {
  const { sections = [] } = view.deck;
  const enabled = !view.readOnly;
  const at = chosenSection(view);
  const isIn = enabled && at >= 0;
  // Slides need a section to join; the last one goes by having the deck undivided.
  const removeOne = () =>
    sections.length === 1 ? view.edit(tr('Remove Section'), [divide([])]) : remove(view, false);
  return [
    command('section.add', tr('Add Section'), () => add(view), {
      icon: 'SlideTextMultiple',
      enabled: enabled && view.count > 0,
    }),
    command('section.rename', tr('Rename Section'), () => view.sections.edit(at), { enabled: isIn }),
    command('section.remove', tr('Remove Section'), removeOne, { enabled: isIn }),
    command('section.removeSlides', tr('Remove Section and Slides'), () => remove(view, true), {
      enabled: isIn,
    }),
    command(
      'section.removeAll',
      tr('Remove All Sections'),
      () => view.edit(tr('Remove All Sections'), [divide([])]),
      {
        enabled: enabled && sections.length > 0,
      },
    ),
    command('section.up', tr('Move Section Up'), () => move(view, -1), { enabled: isIn && at > 0 }),
    command('section.down', tr('Move Section Down'), () => move(view, 1), {
      enabled: isIn && at < sections.length - 1,
    }),
    command('section.fold', tr('Fold All Sections'), () => view.sections.foldAll(true), {
      enabled: sections.length > 0,
    }),
    command('section.unfold', tr('Unfold All Sections'), () => view.sections.foldAll(false), {
      enabled: sections.length > 0,
    }),
  ];
};
