// What can be done with whole slides.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideLayout } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { footersOfNewSlide } from './footers.ts';

/** What a new slide stands on unless somebody chooses: the layout before it, or the one that follows a title. */
function usualLayout(view: SlidesView): SlideLayout | undefined {
  const { deck, slide } = view;
  const current = deck.layouts.find(({ id }) => id === slide?.layoutId) ?? deck.layouts[0];
  if (current?.layoutType !== 'title') return current;
  const own = deck.layouts.filter(({ masterId }) => masterId === current.masterId);
  return own.find(({ layoutType }) => layoutType === 'obj') ?? own[1] ?? current;
}

async function insertSlide(view: SlidesView, layoutPath: string | undefined): Promise<void> {
  view.repeatBy(tr('New Slide'), () => void insertSlide(view, layoutPath));
  const chosen = layoutPath ?? usualLayout(view)?.partPath;
  const insertIndex = view.count === 0 ? 0 : Math.max(...view.slideSelection) + 1;
  const edited = view.edit(tr('New Slide'), [
    { type: 'deck.insertSlide', slideIndex: 0, insertIndex, ...(chosen && { layoutPath: chosen }) },
    ...footersOfNewSlide(view, insertIndex, chosen),
  ]);
  view.showSlide(insertIndex);
  await view.keys.waitFor(edited);
}

/** Puts copies of the chosen slides before the one at `first`; usually they follow the last of them. */
export async function duplicateSlides(
  view: SlidesView,
  first = Math.max(...view.slideSelection) + 1,
): Promise<void> {
  const chosen = view.slideSelection;
  const operations = chosen.map((slide, copy): DeckOperation => {
    // Copies that are there already have moved what is behind them.
    const slideIndex = slide < first ? slide : slide + copy;
    return { type: 'deck.duplicateSlide', slideIndex, insertIndex: first + copy };
  });
  const edited = view.edit(tr('Duplicate Slide'), operations);
  view.selectSlides(
    chosen.map((_, copy) => first + copy),
    first,
  );
  await view.keys.waitFor(edited);
}

export async function deleteSlides(
  view: SlidesView,
  gone = view.slideSelection,
  name = tr('Delete Slide'),
): Promise<void> {
  if (view.count === 0) return;
  const edited = view.edit(name, [{ type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: gone }]);
  view.showSlide(Math.min(...gone));
  await edited;
}

/** Puts slides before the one at `to`, counted as they stand now. */
export async function moveSlides(view: SlidesView, moved: readonly number[], to: number): Promise<void> {
  const all = view.deck.slides.map(({ index }) => index);
  const rest = all.filter(index => !moved.includes(index));
  const at = rest.filter(index => index < to).length;
  const order = [...rest.slice(0, at), ...moved, ...rest.slice(at)];
  if (order.every((index, place) => index === place)) return;
  const edited = view.edit(tr('Move Slide'), [{ type: 'deck.reorderSlides', slideIndex: 0, order }]);
  view.selectSlides(
    moved.map((_, place) => at + place),
    at,
  );
  await edited;
}

export const slideCommands: CommandArea = view => {
  const { current, count, slide, readOnly, deck } = view;
  const enabled = slide !== undefined && !readOnly;
  const chosen = view.slideSelection;
  const forEach = (name: string, operation: (slideIndex: number) => DeckOperation) =>
    view.edit(name, chosen.map(operation));
  const layout = deck.layouts.find(({ id }) => id === slide?.layoutId);
  return [
    command('slide.new', tr('New Slide'), () => insertSlide(view, undefined), {
      icon: 'SlideAdd',
      shortcut: 'Mod+M',
      enabled: !readOnly && deck.layouts.length > 0,
    }),
    command('slide.newFrom', tr('New Slide from Layout'), path => insertSlide(view, path), {
      icon: 'SlideAdd',
      enabled: !readOnly && deck.layouts.length > 0,
    }),
    command(
      'slide.layout',
      tr('Layout'),
      layoutPath => {
        if (layoutPath)
          void forEach(tr('Layout'), slideIndex => ({ type: 'deck.changeLayout', slideIndex, layoutPath }));
      },
      { icon: 'SlideLayout', enabled, value: layout?.partPath ?? '' },
    ),
    command(
      'slide.reset',
      tr('Reset Slide'),
      () => forEach(tr('Reset Slide'), slideIndex => ({ type: 'slide.reset', slideIndex })),
      { icon: 'ArrowReset', enabled: enabled && layout !== undefined },
    ),
    command('slide.duplicate', tr('Duplicate Slide'), () => duplicateSlides(view), {
      icon: 'SlideMultiple',
      enabled,
    }),
    command('slide.delete', tr('Delete Slide'), () => deleteSlides(view), { icon: 'Delete', enabled }),
    command(
      'slide.hide',
      slide?.hidden ? tr('Show Slide in Slide Show') : tr('Hide Slide in Slide Show'),
      () => {
        const hidden = !slide!.hidden;
        void forEach(hidden ? tr('Hide Slide') : tr('Show Slide'), slideIndex => ({
          type: 'slide.hidden',
          slideIndex,
          hidden,
        }));
      },
      { icon: 'SlideHide', enabled, checked: slide?.hidden ?? false },
    ),
    command('slide.up', tr('Move Slide Up'), () => moveSlides(view, chosen, Math.min(...chosen) - 1), {
      enabled: enabled && Math.min(...chosen) > 0,
      shortcut: 'Mod+Shift+ArrowUp',
    }),
    command('slide.down', tr('Move Slide Down'), () => moveSlides(view, chosen, Math.max(...chosen) + 2), {
      enabled: enabled && Math.max(...chosen) < count - 1,
      shortcut: 'Mod+Shift+ArrowDown',
    }),
    command('slide.previous', tr('Previous Slide'), () => view.showSlide(current - 1), {
      icon: 'ChevronUp',
      enabled: current > 0,
    }),
    command('slide.next', tr('Next Slide'), () => view.showSlide(current + 1), {
      icon: 'ChevronDown',
      enabled: current < count - 1,
    }),
  ];
};
