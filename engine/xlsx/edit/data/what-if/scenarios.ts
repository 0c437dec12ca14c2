// Scenarios: sets of values for a few cells of a sheet, each with a name, that can be put into them.
import { setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, attrIfAny, booleanAttr, child, children, numberAttr } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { setInput, setValue } from '#xlsx/edit/cells/enter.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { cellAddress, type Position, positionIn } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';

/**
 * One scenario as read from or written to the sheet. `cells` and `values` run in parallel: the
 * value at a place belongs to the cell at the same place, so both must be of equal length.
 */
export interface Scenario {
  readonly name: string;
  readonly cells: readonly Position[];
  /** One for each cell: numbers as the file writes them. */
  readonly values: readonly string[];
  readonly comment: string;
  readonly user?: string;
  /** Nobody may change it while the sheet is protected. */
  readonly locked: boolean;
  readonly hidden: boolean;
}

/**
 * The scenarios of one sheet in stored order. `current` and `shown` are places in that list,
 * counted from 0, so they must be moved along when a scenario before them goes.
 */
export interface ScenarioSet {
  readonly scenarios: readonly Scenario[];
  readonly current: number;
  /** The one whose values are in the cells. */
  readonly shown: number | undefined;
  /** The cells that a summary tells of. */
  readonly results: string;
}

class ScenarioError extends UserFacingError {
  override name = 'ScenarioError';
}

/**
 * Reads from the stored markup of the sheet on each call, so a set taken before an edit doesn't
 * show what the edit changed.
 */
export function readScenarios({ package: source }: Workbook, { part }: Pick<Sheet, 'part'>): ScenarioSet {
  const node = child(storedShell(source, part), 'scenarios');
  return {
    scenarios: children(node, 'scenario').map(each => {
      // Cell and value are gathered as a pair, so an input whose address can't be read drops out
      // with its value and the two lists stay in step. Dollar signs are removed first: $B$4 is
      // read as B4.
      const inputs = children(each, 'inputCells').flatMap(input => {
        const cell = positionIn(attr(input, 'r').replaceAll('$', ''));
        return cell ? [{ cell, value: decodeXstring(attr(input, 'val')) }] : [];
      });
      // A missing user is kept apart from an empty one: the property is then left out altogether.
      const user = attrIfAny(each, 'user');
      return {
        name: decodeXstring(attr(each, 'name')),
        cells: inputs.map(({ cell }) => cell),
        values: inputs.map(({ value }) => value),
        comment: decodeXstring(attr(each, 'comment')),
        ...(user !== undefined && { user: decodeXstring(user) }),
        locked: booleanAttr(each, 'locked') ?? false,
        hidden: booleanAttr(each, 'hidden') ?? false,
      };
    }),
    current: numberAttr(node, 'current', 0),
    shown: numberAttr(node, 'show'),
    results: attr(node, 'sqref').trim().replace(/\s+/g, ','),
  };
}

/**
 * The message in `check` spells out this number too, so both have to change together.
 */
const mostCells = 32;
/**
 * " Best" and "best" are the same name. Lookup, the check for duplicates and merging all go by
 * this rule.
 */
const sameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

/**
 * Throws for the first problem in this order. `others` must not contain the scenario that is being
 * replaced, or saving it under its old name would fail as a duplicate.
 */
function check({ name, cells, values }: Scenario, others: readonly Scenario[]): void {
  const problem =
    name.trim() === ''
      ? tr('Enter a name for the scenario.')
      : name.length > 255
        ? tr('Scenario names can be at most 255 characters long.')
        : cells.length === 0
          ? tr('Changing cells reference is not valid.')
          : cells.length > mostCells
            ? tr('Too many changing cells. The maximum is 32.')
            : values.length !== cells.length
              ? tr('Enter a value for each changing cell.')
              : others.some(other => sameName(other.name, name))
                ? tr('There is a scenario of that name already. Give this one another name.')
                : undefined;
  if (problem) throw new ScenarioError(problem);
}

/** The place of a scenario by its name. */
function scenarioNamed({ scenarios }: ScenarioSet, name: string): number {
  // Throws instead of handing back -1, so callers can use the place as an index without a further
  // check.
  const at = scenarios.findIndex(each => sameName(each.name, name));
  if (at < 0) throw new ScenarioError(tr('The scenario no longer exists.'));
  return at;
}

/**
 * A new scenario comes in as undefined and needs the permission as well; only an existing one that
 * isn't locked passes without being asked about.
 */
const mayChange = (sheet: Sheet, scenario: Scenario | undefined) => {
  if (scenario?.locked !== false) assertAllowed(sheet, 'scenarios');
};

/** Adds a scenario, or puts it in the place of another one. Call it within a step. */
export function saveScenario(
  editor: WorkbookEditor,
  ref: SheetRef,
  scenario: Scenario,
  replaced?: string,
): void {
  const sheet = editor.sheet(ref);
  const set = readScenarios(editor.book, sheet);
  // A place just past the end stands for a new scenario. `set.scenarios[at]` is then undefined,
  // which is what `mayChange` and the choice between replacing and appending go by.
  const at = replaced === undefined ? set.scenarios.length : scenarioNamed(set, replaced);
  mayChange(sheet, set.scenarios[at]);
  check(
    scenario,
    set.scenarios.filter((_, place) => place !== at),
  );
  changeList(editor, ref, (list, root) => {
    // The places in `list` have to match those in `set.scenarios`, since the index found in one is
    // used on the other. A replaced scenario gets a wholly new element.
    set.scenarios[at] ? list.splice(at, 1, element(root, scenario)) : list.push(element(root, scenario));
    return { current: at, shown: set.shown };
  });
}

/** Call it within a step. */
export function deleteScenario(editor: WorkbookEditor, ref: SheetRef, name: string): void {
  const sheet = editor.sheet(ref);
  const set = readScenarios(editor.book, sheet);
  const at = scenarioNamed(set, name);
  mayChange(sheet, set.scenarios[at]);
  // What stood behind the deleted scenario moves up by one: with place 1 deleted, 3 becomes 2 and
  // 0 stays.
  const moved = (place: number) => (place > at ? place - 1 : place);
  changeList(editor, ref, list => {
    list.splice(at, 1);
    const { current, shown } = set;
    // `current` must stay within the shortened list. Of three scenarios with the last one current
    // and deleted, 2 is cut down to 1; with an empty list, -1 is raised to 0. If the deleted
    // scenario was the shown one, none is shown any more.
    return {
      current: Math.max(Math.min(moved(current), list.length - 1), 0),
      shown: shown === undefined || shown === at ? undefined : moved(shown),
    };
  });
}

/** Puts its values into the cells. Call it within a step. */
export function showScenario(editor: WorkbookEditor, ref: SheetRef, name: string): void {
  const set = readScenarios(editor.book, editor.sheet(ref));
  // Looked up before any cell is written, so an unknown name leaves the values alone.
  const at = scenarioNamed(set, name);
  enterValues(editor, ref, set.scenarios[at]!);
  changeList(editor, ref, () => ({ current: at, shown: at }));
}

/** Numbers are stored as the file writes them, whatever the person's region is. */
export function enterValues(editor: WorkbookEditor, ref: SheetRef, { cells, values }: Scenario): void {
  cells.forEach(({ row, column }, at) => {
    const text = values[at]!;
    // `Number` turns blank text into 0, so blanks are sent to `setInput` instead. "1.5" becomes
    // the number 1.5 in any region, while "1,5" is no number here and is entered as if typed.
    const number = text.trim() === '' ? Number.NaN : Number(text);
    if (Number.isFinite(number)) setValue(editor, ref, row, column, number, 'n');
    else setInput(editor, ref, row, column, text);
  });
}

/** Copies the scenarios of another sheet; tells how many there were. Call it within a step. */
export function mergeScenarios(editor: WorkbookEditor, ref: SheetRef, source: Sheet): number {
  const sheet = editor.sheet(ref);
  if (sheet.id === source.id)
    throw new ScenarioError(tr('Select a different sheet to merge scenarios from.'));
  // Asked for even if the other sheet turns out to have no scenarios, as this comes before the
  // list is read.
  assertAllowed(sheet, 'scenarios');
  const { scenarios } = readScenarios(editor.book, source);
  const set = readScenarios(editor.book, sheet);
  if (scenarios.length === 0) return 0;
  // Holds the names on this sheet and grows with each copy, so copies can't clash with one another
  // either. If "Best" is taken, the copy becomes "Best 2", and if that is taken too, "Best 3".
  const names = set.scenarios.map(({ name }) => name);
  const copies = scenarios.map(scenario => {
    let { name } = scenario;
    for (let number = 2; names.some(each => sameName(each, name)); number++)
      name = `${scenario.name} ${number}`;
    names.push(name);
    return { ...scenario, name };
  });
  changeList(editor, ref, (list, root) => {
    list.push(...copies.map(each => element(root, each)));
    // The old length is the place of the first copy, since the copies are appended.
    return { current: set.scenarios.length, shown: set.shown };
  });
  return copies.length;
}

/** Keeps which cells a summary told of. Call it within a step. */
export function keepResultCells(editor: WorkbookEditor, ref: SheetRef, cells: readonly Position[]): void {
  const addresses = cells.map(({ row, column }) => cellAddress(row, column));
  editSheetMarkup(editor, ref, root => {
    // Joined by spaces in the markup; `readScenarios` turns these into commas, so B2 and C3 come
    // back as "B2,C3". The holder is made if the sheet has no scenarios yet.
    setAttribute(ensureChild(root, 'scenarios'), 'sqref', addresses.join(' '));
    return true;
  });
}

/** Scenarios that nobody touches keep all that is stored of them. */
function changeList(
  editor: WorkbookEditor,
  ref: SheetRef,
  change: (
    list: LosslessNode[],
    root: LosslessNode,
  ) => { readonly current: number; readonly shown: number | undefined },
): void {
  // `change` alters the list in place and returns the places to store. It works on the stored
  // elements themselves, so only those it replaces are written anew.
  editSheetMarkup(editor, ref, root => {
    const holder = ensureChild(root, 'scenarios');
    const list = elements(holder);
    const { current, shown } = change(list, root);
    // Without scenarios the whole element goes, and with it the result cells that
    // `keepResultCells` stored on it.
    if (list.length === 0) {
      removeChildren(root, 'scenarios');
      return true;
    }
    holder.children = list;
    for (const [name, place] of [
      ['current', current],
      ['show', shown ?? 0],
    ] as const) {
      setAttribute(holder, name, place > 0 ? place : undefined);
    }
    return true;
  });
}

/**
 * Builds the stored form that `readScenarios` takes apart again: texts are escaped here and
 * decoded there, and a flag that is off is left undefined, which reads as false. It relies on
 * `values` having an entry for each cell, which `check` ensures for saved scenarios and the reader
 * for merged ones.
 */
function element(root: LosslessNode, scenario: Scenario): LosslessNode {
  const { name, cells, values, comment, user, locked, hidden } = scenario;
  const attributes = {
    name: escapedText(name),
    locked: locked ? 1 : undefined,
    hidden: hidden ? 1 : undefined,
    count: cells.length,
    user: user && escapedText(user),
    comment: comment ? escapedText(comment) : undefined,
  };
  const inputs = cells.map(({ row, column }, at) =>
    create(sameNamespace(root, 'inputCells'), {
      r: cellAddress(row, column),
      val: escapedText(values[at]!),
    }),
  );
  return create(sameNamespace(root, 'scenario'), attributes, inputs);
}
