// What the files of commands have in common.
import type { Command } from '#pages/shared/commands/command.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';

/** Gives the commands of one area, for the sheet as it is now. */
export type CommandArea = (view: SheetView, sheet: SheetState) => readonly Command[];
