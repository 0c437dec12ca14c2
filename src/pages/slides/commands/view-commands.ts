// What the window shows of a presentation.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openShowSetup } from '#pages/slides/show/set-up-show.ts';
import { startShow } from '#pages/slides/show/start-show.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { tr } from '#types/tr.ts';
import { openCustomShows } from './deck/custom-shows.tsx';

/**
 * Starts slide shows and switches between the normal view, the sorter and the masters. The view
 * holds the flags for what is shown; the commands read them in `now` for their state and call the
 * view in `run`. Returning to the normal view means leaving both others, so the sorter is closed
 * first and the promise of leaving the masters is handed back.
 */
function leaveOthers(view: SlideEditor): Promise<void> {
  view.showSorter(false);
  return view.showMasters(false);
}

/** Showing the slides; masters and layouts aren't shown to anybody. */
export const showCommands = commandTable(
  (view: SlideEditor) => ({ view, enabled: view.count > 0 }),
  [
    {
      id: 'show.start',
      label: tr('From Beginning'),
      icon: 'SlidePlay',
      shortcut: 'F5',
      // Starts at the view's `firstShown` rather than at index 0.
      run: ({ view }) => startShow(view, view.firstShown),
    },
    {
      id: 'show.current',
      label: tr('From Current Slide'),
      icon: 'Play',
      shortcut: 'Shift+F5',
      run: ({ view }) => startShow(view, view.current),
    },
    {
      id: 'show.presenter',
      label: tr('Presenter View'),
      icon: 'SlideTextPerson',
      shortcut: 'Alt+F5',
      // Begins at the current slide like the command above; only the `rehearses` option differs.
      run: ({ view }) => startShow(view, view.current, { rehearses: true }),
    },
    {
      id: 'show.custom',
      label: tr('Custom Shows…'),
      icon: 'SlideMultiple',
      // Narrows the table's own condition: there must be slides, and the presentation must be
      // editable as well.
      now: ({ view, enabled }) => ({ enabled: enabled && !view.readOnly }),
      run: ({ view }) => openCustomShows(view),
    },
    {
      id: 'show.setUp',
      label: tr('Set Up Slide Show…'),
      icon: 'SlideSettings',
      now: ({ view, enabled }) => ({ enabled: enabled && !view.readOnly }),
      run: ({ view }) => openShowSetup(view),
    },
  ],
);

export const viewCommands = commandTable(
  (view: SlideEditor) => ({ view }),
  [
    {
      id: 'view.normal',
      label: tr('Normal'),
      icon: 'SlideText',
      // Normal has no flag of its own; it is what remains when neither the sorter nor the masters
      // are shown.
      now: ({ view }) => ({ checked: !view.showsSorter && !view.showsMasters }),
      run: ({ view }) => leaveOthers(view),
    },
    {
      id: 'view.sorter',
      label: tr('Slide Sorter'),
      icon: 'SlideGrid',
      // Can't be chosen while the masters are shown, so the way from there to the sorter leads
      // through leaving them.
      now: ({ view }) => ({ enabled: !view.showsMasters, checked: view.showsSorter }),
      run: ({ view }) => view.showSorter(true),
    },
    {
      id: 'view.masters',
      label: tr('Slide Master'),
      icon: 'SlideSettings',
      now: ({ view }) => ({ checked: view.showsMasters }),
      // A toggle, unlike the sorter's command, which only turns its view on: choosing it a second
      // time leaves the masters.
      run: ({ view }) => view.showMasters(!view.showsMasters),
    },
    {
      id: 'view.fit',
      label: tr('Fit to Window'),
      icon: 'PageFit',
      shortcut: 'Mod+Alt+0',
      now: ({ view }) => ({ enabled: !view.showsSorter, checked: view.surface.fits }),
      run: ({ view }) => view.fit(),
    },
    {
      id: 'view.notes',
      label: tr('Notes'),
      icon: 'Notepad',
      // Notes are offered in the normal view only, but the check mark keeps telling the setting
      // while the command is disabled.
      now: ({ view }) => ({
        enabled: !view.showsSorter && !view.showsMasters,
        checked: view.showsNotes,
      }),
      run: ({ view }) => view.toggleNotes(),
    },
  ],
);
