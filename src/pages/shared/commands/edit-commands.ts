// What all editors have for steps, the clipboard, selecting and searching.
import { tr } from '#types/tr.ts';
import { always, type CommandRow, commandTable, withShortcuts } from './command-table.ts';
import { isMac } from './shortcuts.ts';

/** What an editor answers about itself. */
export interface EditSource {
  /** Whether the document can be changed. */
  readonly enabled: boolean;
  /** Something is selected that can be copied. */
  readonly canCopy: boolean;
  /** Steps by their names: the one to take back, the one to do again, and the one that can be repeated elsewhere. */
  readonly undoName: string | undefined;
  readonly redoName: string | undefined;
  readonly repeatName?: string | undefined;
  undo(): void | Promise<void>;
  redo(): void | Promise<void>;
  repeat?(): void | Promise<void>;
  copy(cut: boolean): void | Promise<void>;
  paste(): void | Promise<void>;
  selectAll(): void | Promise<void>;
  /** Opens the find bar, with a field for what replaces the found. */
  find(replace: boolean): void | Promise<void>;
  /** Goes on with the last search, also while the bar is closed. */
  findNext(): void | Promise<void>;
}

/** Where these don't delete a word. */
const olderKeys = isMac ? { undo: '', redo: '' } : { undo: ' Alt+Backspace', redo: ' Alt+Shift+Backspace' };

const rows: readonly CommandRow<EditSource>[] = [
  {
    id: 'edit.undo',
    label: tr('Undo'),
    icon: 'ArrowUndo',
    shortcut: `Mod+Z${olderKeys.undo}`,
    now: ({ undoName: step }) => ({
      enabled: step !== undefined,
      ...(step && { label: tr('Undo {step}', { step }) }),
    }),
    run: source => source.undo(),
  },
  {
    id: 'edit.redo',
    label: tr('Redo'),
    icon: 'ArrowRedo',
    shortcut: `Mod+Y Mod+Shift+Z${olderKeys.redo}`,
    now: ({ redoName: step }) => ({
      enabled: step !== undefined,
      ...(step && { label: tr('Redo {step}', { step }) }),
    }),
    run: source => source.redo(),
  },
  {
    id: 'edit.repeat',
    label: tr('Repeat'),
    shortcut: 'F4 Mod+Y',
    // Whether there is something to repeat may not be known here yet when the key comes.
    now: ({ enabled, redoName, repeatName: step }) => ({
      enabled: enabled && redoName === undefined,
      ...(step && { label: tr('Repeat {step}', { step }) }),
    }),
    run: source => source.repeat?.(),
  },
  {
    id: 'edit.cut',
    label: tr('Cut'),
    icon: 'Cut',
    shortcut: 'Mod+X',
    now: ({ enabled, canCopy }) => ({ enabled: enabled && canCopy }),
    run: source => source.copy(true),
  },
  {
    id: 'edit.copy',
    label: tr('Copy'),
    icon: 'Copy',
    shortcut: 'Mod+C',
    now: ({ canCopy }) => ({ enabled: canCopy }),
    run: source => source.copy(false),
  },
  {
    id: 'edit.paste',
    label: tr('Paste'),
    icon: 'ClipboardPaste',
    shortcut: 'Mod+V',
    run: source => source.paste(),
  },
  {
    id: 'edit.selectAll',
    label: tr('Select All'),
    icon: 'SelectAllOn',
    shortcut: 'Mod+A',
    now: always,
    run: source => source.selectAll(),
  },
  {
    id: 'edit.find',
    label: tr('Find'),
    icon: 'Search',
    shortcut: 'Mod+F',
    now: always,
    run: source => source.find(false),
  },
  {
    id: 'edit.findNext',
    label: tr('Find Next'),
    shortcut: 'Shift+F4 Mod+Alt+Y',
    now: always,
    run: source => source.findNext(),
  },
  {
    id: 'edit.replace',
    label: tr('Replace'),
    icon: 'TextGrammarArrowRight',
    shortcut: 'Mod+H',
    run: source => source.find(true),
  },
];

export const editCommands = commandTable((source: EditSource) => source, rows);

/** What an editor answers about its format painter. */
export interface PainterSource {
  /** The next selection takes on the look that was picked up. */
  readonly isPainting: boolean;
  readonly enabled: boolean;
  togglePainter(): void | Promise<void>;
}

const painter: readonly CommandRow<PainterSource>[] = [
  {
    id: 'format.paint',
    label: tr('Format Painter'),
    icon: 'PaintBrush',
    now: ({ isPainting }) => ({ checked: isPainting }),
    run: source => source.togglePainter(),
  },
];

export const painterCommands = (shortcuts = {}) =>
  commandTable((source: PainterSource) => source, withShortcuts(painter, shortcuts));
