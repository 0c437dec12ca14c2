// What-If Analysis as the worker carries it out: the search for a goal, and what is told of scenarios.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { storedConsolidation } from '#xlsx/edit/data/what-if/consolidate.ts';
import { type Sought, seekGoal as seek } from '#xlsx/edit/data/what-if/goal-seek.ts';
import { cellsIn } from '#xlsx/edit/data/what-if/named-cells.ts';
import { cellLabels } from '#xlsx/edit/data/what-if/scenario-labels.ts';
import { readScenarios } from '#xlsx/edit/data/what-if/scenarios.ts';
import { cellAddress, type Position, positionIn, rangeText } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { summarizeScenarios } from './scenario-summary.ts';

/** Changes nothing: what was found is entered when the person agrees. The texts are those that the cells would show. */
function seekGoal(
  { editor, sheet, book, options }: SheetSession,
  formula: string,
  wanted: number,
  changing: string,
): Sought & { readonly texts: { readonly input: string; readonly result: string } } {
  const [set, changed] = [cellOf(formula), cellOf(changing)];
  const found = seek(editor, sheet, set, wanted, changed);
  const look = lookFor(book, options);
  const text = ({ row, column }: Position, value: number) =>
    formatCell({ ...cellOrBlank(editor, sheet, row, column), value, valueType: 'n' }, look).trim();
  return { ...found, texts: { input: text(changed, found.input), result: text(set, found.result) } };
}

function cellOf(text: string): Position {
  const found = positionIn(text.trim());
  if (!found) throw new UserFacingError(tr('Enter a cell of this sheet, such as B4.'));
  return found;
}

export interface ListedScenario {
  readonly name: string;
  /** As a dialog shows them: B2,B4. */
  readonly cells: string;
  readonly values: readonly string[];
  readonly comment: string;
  readonly locked: boolean;
  readonly hidden: boolean;
}

export interface ListedScenarios {
  readonly scenarios: readonly ListedScenario[];
  readonly current: number;
  /** The cells that a summary told of last. */
  readonly results: string;
}

function scenarios({ book, sheet }: SheetSession): ListedScenarios {
  const { scenarios: all, current, results } = readScenarios(book, sheet);
  return {
    current,
    results,
    scenarios: all.map(({ cells, ...scenario }) => ({
      ...scenario,
      cells: cells.map(({ row, column }) => cellAddress(row, column)).join(),
    })),
  };
}

/** What changing cells are called, and what they hold now. */
function scenarioCells(
  { editor, book, sheet }: SheetSession,
  text: string,
): readonly { readonly label: string; readonly value: string }[] {
  const label = cellLabels(book, sheet);
  return cellsIn(text).map(cell => ({
    label: label(cell),
    value: inputText(editor, sheet.cells.at(cell.row, cell.column), sheet),
  }));
}

export interface LastConsolidation {
  readonly summary: string;
  readonly topRow: boolean;
  readonly leftColumn: boolean;
  readonly sources: readonly string[];
}

function consolidation({ book, sheet }: SheetSession): LastConsolidation | undefined {
  const found = storedConsolidation(book, sheet);
  return (
    found && {
      ...found,
      sources: found.sources.map(
        ({ sheet: home, range }) => `${sheetPrefixText(home.name)}!${rangeText(range)}`,
      ),
    }
  );
}

export const whatIfActions = { seekGoal, scenarios, scenarioCells, summarizeScenarios, consolidation };
