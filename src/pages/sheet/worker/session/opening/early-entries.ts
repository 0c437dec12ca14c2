// What is typed while the rows of a large sheet are still read. It shows at once in the first rows, whose workbook is
// only there to be looked at, and is entered again in each fuller one that takes its place.
import type { ToWorker } from '#pages/sheet/link/messages.ts';
import { amongMerges, selectedCell } from '#pages/sheet/selection/selection.ts';
import { checkEntry } from '#pages/sheet/validation/validation-actions.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import { runAction } from '#pages/sheet/worker/session/requests/run-action.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Step } from '#xlsx/edit/history/history.ts';
import { parseCellInput, withTypedSum } from '#xlsx/entry/parse-cell-input.ts';
import { cellAddress } from '#xlsx/model/address.ts';

/** They belong to typing, and change no cell. */
const aroundEntries: readonly ActionName[] = [
  'beginTyping',
  'showTyping',
  'stopTyping',
  'checkEntry',
  'dismiss',
  'textAbove',
];

type Change = (session: SheetSession) => unknown;

/** What undo and redo do in the first rows is told by the entry whose steps they move. */
const movedSteps = { undo: 'done', redo: 'undone' } as const;

export class EarlyEntries {
  #session: SheetSession;
  readonly #changes: Change[] = [];
  /** The entries of steps in all sessions: the same entry may be refused in one, and make more steps in another. */
  readonly #entries = new WeakMap<Step, object>();
  /** An entry whose calculation takes a moment. */
  #running: Promise<unknown> | undefined;

  /** `session` shows the first rows. */
  constructor(session: SheetSession) {
    this.#session = session;
  }

  /** Whether the first rows are enough for what the page asks. */
  takes(message: ToWorker): boolean {
    if (!('action' in message) || this.#session.options.readOnly) return false;
    const { action, args } = message;
    const { editor } = this.#session;
    if (action === 'undo') return editor.undoLabel !== undefined;
    if (action === 'redo') return editor.redoLabel !== undefined;
    return aroundEntries.includes(action) || (action === 'enter' && this.#takesText(args[0] as string));
  }

  /** Formulas may need the other rows, and so may those that an entry replaces. */
  #takesText(text: string): boolean {
    const { book, options, typing, sheet, selection, rowsRead } = this.#session;
    const { row, column } = typing ?? selection.active;
    const { date1904 } = book;
    const typed = parseCellInput(withTypedSum(text, date1904, options.locale), date1904, options.locale);
    const cell = sheet.cells.at(row, column);
    const isPlain = cell?.formula === undefined && !cell?.spilled;
    return typed.kind !== 'formula' && isPlain && rowsRead !== undefined && row <= rowsRead.last;
  }

  /** Does what `takes` allows. */
  run(action: ActionName, args: readonly unknown[]): unknown {
    const session = this.#session;
    if (aroundEntries.includes(action)) return runAction(session, action, args);
    if (action === 'undo' || action === 'redo') return this.#moveStep(action);
    const { selection, typing } = session;
    const entry = {};
    const note = (answer: unknown) => {
      if (answer === false) return answer;
      this.#noteSteps(session, entry);
      this.#changes.push(async later => {
        const { merges } = later.look().cells;
        later.select(amongMerges(selection, merges));
        // Where the cell can't be selected any longer, another one is.
        const place = selectedCell(typing ?? selection.active, merges).active;
        later.typing = { sheet: later.sheet.id, ...place };
        refuseInvalid(later, args[0] as string);
        await later.enterEarly(() => runAction(later, action, args));
        this.#noteSteps(later, entry);
      });
      return answer;
    };
    const answer = session.enterEarly(() => runAction(session, action, args));
    if (!(answer instanceof Promise)) return note(answer);
    const end = () => {
      this.#running = undefined;
    };
    const noted = answer.then(note);
    this.#running = noted.then(end, end);
    return noted;
  }

  #noteSteps({ editor }: SheetSession, entry: object): void {
    for (const step of editor.history.done) if (!this.#entries.has(step)) this.#entries.set(step, entry);
  }

  /** Elsewhere it moves steps of the same entry only: none where that was refused, and all where all are moved here. */
  #moveStep(action: keyof typeof movedSteps): void {
    const nextEntry = ({ editor }: SheetSession) => {
      const step = editor.history[movedSteps[action]].at(-1);
      return step && this.#entries.get(step);
    };
    const move = (session: SheetSession) => session.enterEarly(() => runAction(session, action, []));
    const entry = nextEntry(this.#session);
    move(this.#session);
    const movesAll = nextEntry(this.#session) !== entry;
    this.#changes.push(later => {
      if (nextEntry(later) !== entry) return;
      do move(later);
      while (movesAll && nextEntry(later) === entry);
    });
  }

  get isEmpty(): boolean {
    return this.#changes.length === 0 && this.#running === undefined;
  }

  /**
   * Enters all of it in a session that knows more of the workbook, also what is typed meanwhile, and goes on there. What
   * this one doesn't take is told and forgotten.
   */
  async moveTo(next: SheetSession, refused: (error: Error) => void): Promise<void> {
    for (let at = 0; ; at++) {
      await this.#running;
      const change = this.#changes[at];
      if (!change) break;
      try {
        await change(next);
      } catch (error) {
        this.#changes.splice(at--, 1);
        refused(error as Error);
      }
    }
    this.#session = next;
  }

  /** The rows are as in the file again. Tells whether anything was typed. */
  takeBack(): boolean {
    const { editor } = this.#session;
    const isTyped = editor.undoLabel !== undefined;
    while (editor.undoLabel !== undefined) editor.undo();
    return isTyped;
  }
}

/** The rules of cells stand behind all rows: who typed before they were known wasn't told of them. */
function refuseInvalid(session: SheetSession, text: string): void {
  const alert = checkEntry(session, text);
  if (alert?.style !== 'stop') return;
  const { row, column } = session.selection.active;
  throw new UserFacingError(`${cellAddress(row, column)}: ${alert.text}`);
}
