// Sections, which divide the slides of a long presentation.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { divide, sectionsOf } from '#pages/slides/deck/deck-sections.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { addSection, removeSection } from '#pptx/edit/presentation/sections.ts';
import { tr } from '#types/tr.ts';

/**
 * Changes how the deck's slides are divided into sections, always by writing a complete new
 * division. Commands act on the section that was pointed at, or on the one with the slide in
 * front. Where slides are deleted or reordered too, that operation and the new division travel in
 * the same edit, since the division has to fit the slides that result.
 */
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

/** The section that was pointed at, or else that of the slide in front. */
function chosenSection(view: SlideTools): number {
  const { sections = [] } = view.deck;
  // A pointed section with index 0 counts, because only a missing one falls through. The result is
  // -1 if no section holds the slide in front.
  return view.pointedSection ?? sections.findIndex(({ slides }) => slides.includes(view.current));
}

export function renameSection(view: SlideTools, section: number, name: string): void {
  // Only the name is replaced. The index has to lie within the list, or with() throws.
  const all = sectionsOf(view.deck);
  void view.edit([divide(all.with(section, { ...all[section]!, name }))], { name: tr('Rename Section') });
}

/** The new section begins with the slide in front, and waits for its name. */
async function add(view: SlideTools): Promise<void> {
  // The section starts at the earliest selected slide, whatever the order of the selection.
  const first = Math.min(...view.slideSelection);
  const sections = addSection(sectionsOf(view.deck), view.count, first, tr('Untitled Section'));
  await view.edit([divide(sections)], { name: tr('Add Section') });
  // The deck is read again after the edit, because the new section has no index before. It is
  // found by its first slide, and its name is then opened for typing.
  view.sections.edit((view.deck.sections ?? []).findLastIndex(({ slides }) => slides[0] === first));
}

async function remove(view: SlideTools, withSlides: boolean): Promise<void> {
  const at = chosenSection(view);
  const section = view.deck.sections?.[at];
  if (!section) return;
  // The last argument is the number of slides that go along with the section, or 0 if they stay in
  // the deck.
  const left = removeSection(sectionsOf(view.deck), at, withSlides ? section.slides.length : 0);
  const gone: DeckOperation[] =
    withSlides && section.slides.length > 0
      ? [{ type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: section.slides }]
      : [];
  // The deletion comes before the division, which is already counted for the slides that are left.
  // A section without slides needs no deletion.
  await view.edit([...gone, divide(left)], {
    name: withSlides ? tr('Remove Section and Slides') : tr('Remove Section'),
  });
}

/** The section changes places with its neighbor, slides and all. */
async function move(view: SlideTools, by: -1 | 1): Promise<void> {
  const { sections = [] } = view.deck;
  const at = chosenSection(view);
  const moved = sections[at]!;
  const others = sections.toSpliced(at, 1);
  // Taking B out of A, B, C leaves A, C. Moving up puts it in at 0 for B, A, C; moving down puts
  // it in at 2 for A, C, B. At the first place, up would give -1, which counts from the end, so
  // the commands are disabled at the ends.
  const next = others.toSpliced(at + by, 0, moved);
  // Holds the old slide indexes in their new order. If A has slides 0 and 1 and B has 2, moving B
  // up gives 2, 0, 1.
  const order = next.flatMap(({ slides }) => slides);
  await view.edit(
    [
      { type: 'deck.reorderSlides', slideIndex: 0, order },
      divide(sectionsOf({ ...view.deck, sections: next })),
    ],
    { name: by < 0 ? tr('Move Section Up') : tr('Move Section Down') },
  );
  // The place of an old index in the order is its new index, so the view follows the moved
  // section: old slide 2 is now at 0. A section without slides falls back to old slide 0.
  view.showSlide(order.indexOf(moved.slides[0] ?? 0));
}

/** Slides need a section to join; the last one goes by having the deck undivided. */
const removeOne = (view: SlideTools) =>
  view.deck.sections?.length === 1
    ? view.edit([divide([])], { name: tr('Remove Section') })
    : remove(view, false);

/**
 * Gathers what the commands share. enabled asks for a section to act on, so commands that can do
 * without one work out their own.
 */
function sectionFacts(view: SlideTools) {
  const { sections = [] } = view.deck;
  const at = chosenSection(view);
  return { view, sections, at, enabled: !view.readOnly && at >= 0 };
}

export const sectionCommands = commandTable(sectionFacts, [
  {
    id: 'section.add',
    label: tr('Add Section'),
    icon: 'SlideTextMultiple',
    // The first section is added while there is none yet, so this asks only for slides and a deck
    // that can be changed.
    now: ({ view }) => ({ enabled: !view.readOnly && view.count > 0 }),
    run: ({ view }) => add(view),
  },
  { id: 'section.rename', label: tr('Rename Section'), run: ({ view, at }) => view.sections.edit(at) },
  { id: 'section.remove', label: tr('Remove Section'), run: ({ view }) => removeOne(view) },
  {
    id: 'section.removeSlides',
    label: tr('Remove Section and Slides'),
    run: ({ view }) => remove(view, true),
  },
  {
    id: 'section.removeAll',
    label: tr('Remove All Sections'),
    now: ({ view, sections }) => ({ enabled: !view.readOnly && sections.length > 0 }),
    run: ({ view }) => view.edit([divide([])], { name: tr('Remove All Sections') }),
  },
  {
    id: 'section.up',
    label: tr('Move Section Up'),
    now: ({ enabled, at }) => ({ enabled: enabled && at > 0 }),
    run: ({ view }) => move(view, -1),
  },
  {
    id: 'section.down',
    label: tr('Move Section Down'),
    now: ({ enabled, at, sections }) => ({ enabled: enabled && at < sections.length - 1 }),
    run: ({ view }) => move(view, 1),
  },
  {
    id: 'section.fold',
    label: tr('Fold All Sections'),
    // Folding does not ask whether the view is read-only, only whether there are sections.
    now: ({ sections }) => ({ enabled: sections.length > 0 }),
    run: ({ view }) => view.sections.foldAll(true),
  },
  {
    id: 'section.unfold',
    label: tr('Unfold All Sections'),
    now: ({ sections }) => ({ enabled: sections.length > 0 }),
    run: ({ view }) => view.sections.foldAll(false),
  },
]);
