// What can be done with a presentation that is looked at.
import type { Command, RibbonTab } from '#pages/workbench/commands.ts';
import { tr } from '#types/tr.ts';
import type { SlidesView } from './slides-view.ts';

/**
 * Takes a snapshot of the view: labels, enabled and checked are worked out once per call, so the
 * map has to be built again after the slide, the zoom, the notes or the undo history change. A
 * step name that is undefined disables undo or redo; an empty one leaves it enabled with the plain
 * label.
 */
export function slideCommands(view: SlidesView): ReadonlyMap<string, Command> {
  const { current, count, surface, showsNotes } = view;
  const { undoName, redoName } = view.editor;
  const all: readonly Command[] = [
    ...view.output.commands,
    {
      id: 'edit.undo',
      label: undoName ? tr('Undo {step}', { step: undoName }) : tr('Undo'),
      shortcut: 'Mod+Z',
      icon: 'ArrowUndo',
      enabled: undoName !== undefined,
      run: () => view.undo(),
    },
    {
      id: 'edit.redo',
      label: redoName ? tr('Redo {step}', { step: redoName }) : tr('Redo'),
      shortcut: 'Mod+Y Mod+Shift+Z',
      icon: 'ArrowRedo',
      enabled: redoName !== undefined,
      run: () => view.redo(),
    },
    {
      id: 'view.fit',
      label: tr('Fit to Window'),
      icon: 'PageFit',
      shortcut: 'Mod+Alt+0',
      enabled: true,
      checked: surface.fits,
      run: () => view.fit(),
    },
    {
      id: 'view.notes',
      label: tr('Notes'),
      icon: 'Notepad',
      enabled: true,
      checked: showsNotes,
      run: () => view.toggleNotes(),
    },
    {
      id: 'slide.previous',
      label: tr('Previous Slide'),
      icon: 'ChevronUp',
      enabled: current > 0,
      // Counts from the slide that was current when the map was built, not when the command runs.
      run: () => view.showSlide(current - 1),
    },
    {
      id: 'slide.next',
      label: tr('Next Slide'),
      icon: 'ChevronDown',
      enabled: current < count - 1,
      // With 5 slides, index 4 is the last and 4 < 4 disables this; with none, 0 < -1 does too.
      run: () => view.showSlide(current + 1),
    },
  ];
  // For a repeated id the later entry wins, so the commands listed here replace those of the
  // output.
  return new Map(all.map(command => [command.id, command]));
}

/**
 * Controls refer to commands by id, so an id changed above must change here too. These labels are
 * translated once, as the module loads.
 */
export const slideRibbon: readonly RibbonTab[] = [
  {
    id: 'view',
    label: tr('View'),
    groups: [
      {
        label: tr('Show'),
        controls: [
          { kind: 'toggle', command: 'view.fit', large: true },
          { kind: 'toggle', command: 'view.notes', large: true },
        ],
      },
      {
        label: tr('Slides'),
        controls: [
          { kind: 'button', command: 'slide.previous', text: true },
          { kind: 'break' },
          { kind: 'button', command: 'slide.next', text: true },
        ],
      },
      {
        label: tr('Output'),
        controls: [
          { kind: 'button', command: 'file.export', large: true },
          { kind: 'button', command: 'file.print', large: true },
        ],
      },
    ],
  },
];
