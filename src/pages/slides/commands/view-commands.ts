// What the window shows of a presentation.

import { command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';
import { openCustomShows } from './deck/custom-shows.tsx';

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
  command('pane.format', tr('Format Shape'), () => view.panes.toggle('format'), {
    icon: 'Options',
    checked: view.panes.isOpen('format'),
  }),
  command('pane.selection', tr('Selection Pane'), () => view.panes.toggle('selection'), {
    icon: 'SelectObject',
    shortcut: 'Alt+F10',
    checked: view.panes.isOpen('selection'),
  }),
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
  command('show.custom', tr('Custom Shows…'), () => openCustomShows(view), {
    icon: 'SlideMultiple',
    enabled: view.count > 0 && !view.readOnly,
  }),
  command('view.notes', tr('Notes'), () => view.toggleNotes(), {
    icon: 'Notepad',
    enabled: !view.showsSorter,
    checked: view.showsNotes,
  }),
];
