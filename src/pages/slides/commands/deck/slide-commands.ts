// What can be done with whole slides.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { OfSlides } from '#pages/slides/commands/command-list.ts';
import { deleteSlides, duplicateSlides, moveSlides } from '#pages/slides/deck/change-slides.ts';
import type { ViewEdit } from '#pages/slides/slide-editor.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { fitsTexts } from '#pages/slides/typing/text-target.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Slide, SlideLayout } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { footersOfNewSlide } from '#pptx/edit/slides/footers.ts';
import { tr } from '#types/tr.ts';

/** What a new slide stands on unless somebody chooses: the layout before it, or the one that follows a title. */
function usualLayout(view: SlideTools): SlideLayout | undefined {
  const { deck, slide } = view;
  // A slide whose layout isn't listed, or no slide at all, leads to the first layout. Without
  // layouts the result is undefined, and the insertion then names none.
  const current = deck.layouts.find(({ id }) => id === slide?.layoutId) ?? deck.layouts[0];
  // With no slide in front the first layout is taken even if it is a title, so an empty deck can
  // begin with one.
  if (!slide || current?.layoutType !== 'title') return current;
  const own = deck.layouts.filter(({ masterId }) => masterId === current.masterId);
  // After a title, the `obj` layout of the same master comes first, then that master's second
  // layout, and the title layout itself if it is the only one.
  return own.find(({ layoutType }) => layoutType === 'obj') ?? own[1] ?? current;
}

/**
 * The new slide and its footers go in one edit. The place, the layout and the slide in front are
 * settled before it starts, because showing the new slide changes what is in front.
 */
async function insertSlide(view: SlideTools, layoutPath: string | undefined): Promise<void> {
  // The layout is remembered as it was asked for, not as it was resolved. Repeating without one
  // therefore asks `usualLayout` again, for the slide that is in front by then.
  view.repeatBy(tr('New Slide'), () => void insertSlide(view, layoutPath));
  const chosen = layoutPath ?? usualLayout(view)?.partPath;
  // The slide goes behind the last selected one: with 1 and 3 selected it gets index 4. An empty
  // deck is handled apart because `Math.max` of nothing is -Infinity.
  const insertIndex = view.count === 0 ? 0 : Math.max(...view.slideSelection) + 1;
  const { slide, deck } = view;
  const footers = (now: DeckModel) => footersOfNewSlide(now, slide, insertIndex, chosen);
  // A layout that no slide had is read with the new slide, and tells only then where its footers are.
  const isUnread = deck.layouts.some(({ partPath, lazy }) => partPath === chosen && lazy);
  // Without a chosen layout the key is left out altogether, instead of being sent as undefined.
  const insert = { slideIndex: 0, insertIndex, ...(chosen && { layoutPath: chosen }) };
  // The insertion has to be first in the batch, as the footers name `insertIndex`, which is the
  // new slide only after it. For a lazy layout they are worked out once more from the deck after
  // the edit.
  const edited = view.edit(
    [{ type: 'deck.insertSlide', ...insert }, ...footers(deck)],
    isUnread ? { completedBy: (_, after) => footers(after) } : {},
  );
  // This doesn't wait for the edit, whose promise goes to `keepKeysFor` on the next line.
  view.showSlide(insertIndex);
  await view.keepKeysFor(edited);
}

const changeLayout = (view: SlideTools, layoutPath: string) =>
  arrange(view, slideIndex => ({ type: 'deck.changeLayout', slideIndex, layoutPath }));

/**
 * One operation for each selected slide, all in a single edit, so the slides change together.
 */
const forEach = (view: SlideTools, operation: (slideIndex: number) => DeckOperation, options?: ViewEdit) =>
  view.edit(view.slideSelection.map(operation), options);

/** For what gives texts another place. */
const arrange = (view: SlideTools, operation: (slideIndex: number) => DeckOperation) =>
  forEach(view, operation, { completedBy: fitsTexts(view) });

/** A slide that wasn't read yet may have some. */
const hasNotes = (slide: Slide | undefined) => slide?.stub === true || Boolean(slide?.notes?.text);

/**
 * The facts are about the slide in front, while many of the commands act on the whole selection.
 * `enabled` needs both a slide and a deck that may be edited.
 */
function slideFacts(view: SlideTools) {
  const { slide, readOnly, deck } = view;
  const layout = deck.layouts.find(({ id }) => id === slide?.layoutId);
  return { view, slide, layout, enabled: slide !== undefined && !readOnly };
}

/**
 * Unlike `enabled` in `slideFacts`, this asks for no slide, so the first one can be added to an
 * empty deck. It does need a layout.
 */
const ofLayouts = ({ view }: OfSlides) => ({ enabled: !view.readOnly && view.deck.layouts.length > 0 });

export const slideCommands = commandTable(slideFacts, [
  {
    id: 'slide.new',
    label: tr('New Slide'),
    icon: 'SlideAdd',
    shortcut: 'Mod+M',
    now: ofLayouts,
    run: ({ view }) => insertSlide(view, undefined),
  },
  {
    id: 'slide.newFrom',
    label: tr('New Slide from Layout'),
    icon: 'SlideAdd',
    now: ofLayouts,
    run: ({ view }, layoutPath) => insertSlide(view, layoutPath),
  },
  {
    id: 'slide.layout',
    label: tr('Layout'),
    icon: 'SlideLayout',
    // An empty value stands for a slide whose layout isn't among those of the deck.
    now: ({ layout }) => ({ value: layout?.partPath ?? '' }),
    // A menu has no tiles of its own.
    run: ({ view }, layoutPath) =>
      layoutPath
        ? changeLayout(view, layoutPath)
        : view.openLayouts(chosen => view.do(changeLayout(view, chosen))),
  },
  {
    id: 'slide.reset',
    label: tr('Reset Slide'),
    icon: 'ArrowReset',
    now: ({ enabled, layout }) => ({ enabled: enabled && layout !== undefined }),
    run: ({ view }) => arrange(view, slideIndex => ({ type: 'slide.reset', slideIndex })),
  },
  {
    id: 'slide.duplicate',
    label: tr('Duplicate Slide'),
    icon: 'SlideMultiple',
    // With objects selected, the key means these.
    shortcut: 'Mod+D Mod+Shift+D',
    run: ({ view }) => duplicateSlides(view),
  },
  {
    id: 'slide.delete',
    label: tr('Delete Slide'),
    icon: 'Delete',
    run: ({ view }) => deleteSlides(view),
  },
  {
    id: 'slide.hide',
    label: tr('Hide Slide in Slide Show'),
    icon: 'SlideHide',
    now: ({ slide }) => ({ checked: slide?.hidden === true }),
    run({ view, slide }) {
      // The slide in front decides for all: if it is shown and another selected one is hidden,
      // both end up hidden. Turning each slide round by itself would keep such a mixture.
      const hidden = !slide?.hidden;
      return forEach(view, slideIndex => ({
        type: 'slide.hidden',
        slideIndex,
        hidden,
      }));
    },
  },
  {
    id: 'slide.deleteNotes',
    label: tr('Delete Notes'),
    // One selected slide with notes is enough. A slide still unread counts as having some, so the
    // command may be on offer where there turn out to be none.
    now: ({ enabled, view }) => ({
      enabled: enabled && view.slideSelection.some(index => hasNotes(view.deck.slides[index])),
    }),
    // Selected slides without notes get the operation too, which spares reading them first. A
    // single edit makes it one step to undo.
    run: ({ view }) =>
      view.edit(
        view.slideSelection.map(slideIndex => ({ type: 'slide.notes', slideIndex, text: '', marks: [] })),
        { name: tr('Delete Notes') },
      ),
  },
  {
    id: 'slide.up',
    label: tr('Move Slide Up'),
    shortcut: 'Mod+Shift+ArrowUp',
    now: ({ enabled, view }) => ({ enabled: enabled && Math.min(...view.slideSelection) > 0 }),
    // The selection is handed over as a whole, with the place before its first slide's upper
    // neighbor: 2 and 4 go to place 1.
    run: ({ view }) => moveSlides(view, view.slideSelection, Math.min(...view.slideSelection) - 1),
  },
  {
    id: 'slide.down',
    label: tr('Move Slide Down'),
    shortcut: 'Mod+Shift+ArrowDown',
    now: ({ enabled, view }) => ({ enabled: enabled && Math.max(...view.slideSelection) < view.count - 1 }),
    // The place is counted with the moving slides still in theirs. For 1 and 2 it is 4, which is
    // behind slide 3; one less would be where the selection already ends.
    run: ({ view }) => moveSlides(view, view.slideSelection, Math.max(...view.slideSelection) + 2),
  },
  {
    id: 'slide.previous',
    label: tr('Previous Slide'),
    icon: 'ChevronUp',
    // `enabled` is left out on purpose of turning pages: a deck that is read-only can still be
    // leafed through.
    now: ({ view }) => ({ enabled: view.current > 0 }),
    run: ({ view }) => view.showSlide(view.current - 1),
  },
  {
    id: 'slide.next',
    label: tr('Next Slide'),
    icon: 'ChevronDown',
    now: ({ view }) => ({ enabled: view.current < view.count - 1 }),
    run: ({ view }) => view.showSlide(view.current + 1),
  },
]);
