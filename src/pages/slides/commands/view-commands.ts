// What the window shows of a presentation.
import { tr } from '#types/tr.ts';
import { type CommandArea, command } from './command-list.ts';

export const viewCommands: CommandArea = view => [
  command('view.normal', tr('Normal'), () => view.showSorter(false), {
    icon: 'SlideText',
    checked: !view.showsSorter,
  }),
  command('view.sorter', tr('Slide Sorter'), () => view.showSorter(true), {
    icon: 'SlideGrid',
    checked: view.showsSorter,
  }),
  command('view.fit', tr('Fit to Window'), () => view.fit(), {
    icon: 'PageFit',
    shortcut: 'Mod+Alt+0',
    enabled: !view.showsSorter,
    checked: view.surface.fits,
  }),
  command('view.notes', tr('Notes'), () => view.toggleNotes(), {
    icon: 'Notepad',
    enabled: !view.showsSorter,
    checked: view.showsNotes,
  }),
];
