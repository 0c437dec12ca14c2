// What the window shows of a presentation.
import { command } from '#pages/shared/commands/command.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';
import { openCustomShows } from './deck/custom-shows.tsx';

function leaveOthers(view: SlidesView): Promise<void> {
  view.showSorter(false);
  return view.showMasters(false);
}

/** Showing the slides; masters and layouts aren't shown to anybody. */
export const showCommands: CommandArea = view => [
  command('show.start', tr('From Beginning'), () => view.startShow(view.firstShown), {
    icon: 'SlidePlay',
    shortcut: 'F5',
    enabled: view.count > 0,
  }),
  command('show.current', tr('From Current Slide'), () => view.startShow(view.current), {
    icon: 'Play',
    shortcut: 'Shift+F5',
    enabled: view.count > 0,
  }),
  command('show.presenter', tr('Presenter View'), () => view.startShow(view.current, { rehearses: true }), {
    icon: 'SlideTextPerson',
    shortcut: 'Alt+F5',
    enabled: view.count > 0,
  }),
  command('show.custom', tr('Custom Shows…'), () => openCustomShows(view), {
    icon: 'SlideMultiple',
    enabled: view.count > 0 && !view.readOnly,
  }),
];

export const viewCommands: CommandArea = view => [
  command('view.normal', tr('Normal'), () => leaveOthers(view), {
    icon: 'SlideText',
    checked: !view.showsSorter && !view.showsMasters,
  }),
  command('view.sorter', tr('Slide Sorter'), () => view.showSorter(true), {
    icon: 'SlideGrid',
    checked: view.showsSorter,
    enabled: !view.showsMasters,
  }),
  command('view.masters', tr('Slide Master'), () => view.showMasters(!view.showsMasters), {
    icon: 'SlideSettings',
    checked: view.showsMasters,
  }),
  command('view.fit', tr('Fit to Window'), () => view.fit(), {
    icon: 'PageFit',
    shortcut: 'Mod+Alt+0',
    enabled: !view.showsSorter,
    checked: view.surface.fits,
  }),
  ...view.panes.commands,
  command('view.notes', tr('Notes'), () => view.toggleNotes(), {
    icon: 'Notepad',
    enabled: !view.showsSorter && !view.showsMasters,
    checked: view.showsNotes,
  }),
];
