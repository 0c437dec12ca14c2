// What is done with slides by way of their small pictures.
import { slideMenu } from '#pages/slides/commands/all-commands.ts';
import { renameSection, sectionMenu } from '#pages/slides/commands/deck/section-commands.ts';
import { duplicateSlides, moveSlides } from '#pages/slides/deck/change-slides.ts';
import { nothing } from '#pages/slides/shapes/selection.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { waitingPlaceholder } from '#pages/slides/typing/next-placeholder.ts';
import type { ThumbnailHandlers } from './thumbnails.ts';

/**
 * Turns what is done on the small pictures into calls on the view and its commands. Moving and
 * copying do nothing while masters are shown.
 */
export const thumbnailHandlers = (view: SlideTools): ThumbnailHandlers => ({
  choose: (slides, front) =>
    void view.keys.behindTyped(() => {
      // Typing is ended by an empty selection before other slides are chosen.
      if (view.typing.open) view.select(nothing);
      view.selectSlides(slides, front);
    }),
  move: (to, section) => {
    if (!view.showsMasters) void moveSlides(view, view.slideSelection, to, section);
  },
  copy: (to, section) => {
    if (!view.showsMasters) void duplicateSlides(view, to, section);
  },
  open: slide => {
    // The sorter is closed first, then the slide is shown and given the focus.
    view.showSorter(false);
    view.showSlide(slide);
    view.focusSlide();
  },
  typed: () => {
    if (!view.showsSorter && (view.keys.isWaiting || waitingPlaceholder(view))) view.focusSlide();
  },
  run: command => view.run(command),
  zoom: to => view.setZoom(to),
  focused: () => {
    view.isInThumbnails = true;
  },
  menu: event => view.openMenu(event, slideMenu),
  sections: {
    choose: section => {
      // A section that is missing or has no slides chooses nothing, as there would be no slide to
      // bring to the front.
      const { slides = [] } = view.deck.sections?.[section] ?? {};
      if (slides.length > 0) view.selectSlides(slides, slides[0]!);
    },
    rename: (section, name) => renameSection(view, section, name),
    menu: (section, event) => {
      // Noted before the menu opens, since `openMenu` is not told the section.
      view.pointedSection = section;
      view.openMenu(event, sectionMenu);
    },
  },
});
