// What-If Analysis as the worker carries it out: the search for a goal, and what is told of scenarios.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { storedConsolidation } from '#xlsx/edit/data/what-if/consolidate.ts';
import { type Sought, seekGoal as seek } from '#xlsx/edit/data/what-if/goal-seek.ts';
import { cellNamed, cellsIn } from '#xlsx/edit/data/what-if/named-cells.ts';
import { cellLabels } from '#xlsx/edit/data/what-if/scenario-labels.ts';
import { readScenarios } from '#xlsx/edit/data/what-if/scenarios.ts';
import { cellAddress, type Position, rangeText } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { summarizeScenarios } from './scenario-summary.ts';

interface FoundGoal extends Sought {
  /** The address of the cell that changes. */
  readonly at: string;
  readonly texts: { readonly input: string; readonly result: string };
}

/** Changes nothing: what was found is entered when the person agrees. The texts are those that the cells would show. */
function seekGoal(
  { editor, sheet, book, options }: SheetSession,
  formula: string,
  wanted: number,
  changing: string,
): FoundGoal {
  const [set, changed] = [cellNamed(book, sheet, formula), cellNamed(book, sheet, changing)];
  const found = seek(editor, sheet, set, wanted, changed);
  const look = lookFor(book, options);
  const text = ({ row, column }: Position, value: number) =>
    formatCell({ ...cellOrBlank(editor, sheet, row, column), value, valueType: 'n' }, look).trim();
  const at = cellAddress(changed.row, changed.column);
  return { ...found, at, texts: { input: text(changed, found.input), result: text(set, found.result) } };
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
  return cellsIn(book, sheet, text).map(cell => ({
    label: label(cell),
    value: inputText(editor, sheet.cells.at(cell.row, cell.column), sheet),
  }));
}

export interface LastConsolidation {
  readonly summary: string;
  readonly topRow: boolean;
  readonly leftColumn: boolean;
  readonly links: boolean;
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
