// The edits of data tables, scenarios, and cells that are summed up from several places.
import { listOf } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireString,
} from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { namedCells } from '#xlsx/calculation/readers/referenced-areas.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { noSheet } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';
import { type SummaryKind, summaryKinds } from '#xlsx/pivots/model/definition.ts';
import { consolidate } from './consolidate.ts';
import { insertDataTable } from './insert-data-table.ts';
import { cellNamed, cellsIn } from './named-cells.ts';
import { deleteScenario, mergeScenarios, saveScenario, showScenario } from './scenarios.ts';

/**
 * Each entry pairs the checks of its fields with a label for the step and a `run`, which gets the
 * editor, the place, and the checked fields. The scenario kinds need only the sheet of the place
 * and are marked `anywhere`. A data table also needs the first range, and consolidating needs the
 * active cell.
 */
export const whatIfKinds = {
  create_data_table: kind<{ readonly rowInput?: string; readonly columnInput?: string }>({
    fields: { rowInput: optionalString, columnInput: optionalString },
    step: () => tr('Data Table'),
    run(editor, { sheet, ranges }, { rowInput, columnInput }) {
      // Missing or blank text ends as `undefined`: the `&&` stops at the empty trimmed text, and
      // `|| undefined` below turns that into “no input cell”. So `cellNamed` is asked only about
      // text that has something in it.
      const cell = (text: string | undefined) => text?.trim() && cellNamed(editor.book, sheet, text);
      insertDataTable(editor, sheet, ranges[0]!, cell(rowInput) || undefined, cell(columnInput) || undefined);
    },
    help: 'Fills “at” with a formula’s results for the values at its edges, which go into “rowInput” and “columnInput”.',
  }),
  save_scenario: kind<{
    readonly name: string;
    readonly cells: string;
    /**
     * These are texts as typed, also for numbers; `storedText` rewrites them before they are kept.
     */
    readonly values: readonly string[];
    readonly replaces?: string;
    readonly comment?: string;
    readonly locked?: boolean;
    readonly hidden?: boolean;
  }>({
    fields: {
      name: requireString,
      cells: requireString,
      values: listOf(requireString),
      replaces: optionalString,
      comment: optionalString,
      locked: optionalBoolean,
      hidden: optionalBoolean,
    },
    // Only the presence of `replaces` decides between the two labels; whether such a scenario
    // exists isn't looked up here.
    step: ({ replaces }) => (replaces === undefined ? tr('Add Scenario') : tr('Edit Scenario')),
    // A scenario is locked and visible unless the fields say otherwise, so leaving out `locked`
    // isn't the same as passing false.
    run(editor, { sheet }, { cells, values, replaces, comment = '', locked = true, hidden = false, name }) {
      const { author } = editor.options;
      // The texts are resolved against this sheet before anything is saved. Where the editor has
      // no author, the spread adds no `user` key at all, rather than one that is undefined.
      const scenario = {
        name,
        cells: cellsIn(editor.book, sheet, cells),
        values: values.map(text => storedText(editor, text)),
        comment,
        ...(author && { user: author }),
        locked,
        hidden,
      };
      saveScenario(editor, sheet, scenario, replaces);
    },
    anywhere: always,
    help: 'Keeps values for a few cells of the sheet under a name: {"name": "Best", "cells": "B2,B4", "values": ["5", "7"]}; “replaces” names the scenario that it takes the place of.',
  }),
  delete_scenario: kind<{ readonly name: string }>({
    fields: { name: requireString },
    step: () => tr('Delete Scenario'),
    run: (editor, { sheet }, { name }) => deleteScenario(editor, sheet, name),
    anywhere: always,
    help: 'Deletes a scenario of the sheet.',
  }),
  show_scenario: kind<{ readonly name: string }>({
    fields: { name: requireString },
    step: () => tr('Show Scenario'),
    run: (editor, { sheet }, { name }) => showScenario(editor, sheet, name),
    anywhere: always,
    help: 'Puts the values of a scenario into its cells.',
  }),
  merge_scenarios: kind<{ readonly from: string }>({
    fields: { from: requireString },
    step: () => tr('Merge Scenarios'),
    run(editor, { sheet }, { from }) {
      const source = sheetNamed(editor.book, from);
      // Thrown before `mergeScenarios` runs, so that a wrong name copies nothing.
      if (!source) throw noSheet(editor.book, from);
      mergeScenarios(editor, sheet, source);
    },
    anywhere: always,
    help: 'Copies the scenarios of another sheet into this one.',
  }),
  consolidate: kind<{
    readonly sources: readonly string[];
    readonly summary?: SummaryKind;
    readonly topRow?: boolean;
    readonly leftColumn?: boolean;
    readonly links?: boolean;
  }>({
    fields: {
      sources: listOf(requireString),
      summary: optional(oneOf(...summaryKinds)),
      topRow: optionalBoolean,
      leftColumn: optionalBoolean,
      links: optionalBoolean,
    },
    step: () => tr('Consolidate'),
    run(editor, { sheet, active }, { sources, ...how }) {
      // All sources are resolved before `consolidate` is called: one name that can't be found
      // stops the edit before any sum is written.
      const places = sources.map(source => {
        const found = namedCells(editor.book, sheet, source);
        if (!found)
          throw new UserFacingError(tr('“{text}” names no cells of this workbook.', { text: source }));
        // The range is cut by the rows of the sheet where it was found, which may be another one
        // than `sheet`.
        return { ...found, range: usedRows(found.sheet, found.range) };
      });
      // Without options, cells are summed by where they stand, with no labels read and no links.
      const { summary = 'sum', topRow = false, leftColumn = false, links = false } = how;
      return consolidate(editor, sheet, active, { summary, topRow, leftColumn, links, sources: places });
    },
    help: 'Sums up the cells of several places such as Jan!A1:C9 from “at” on: by where they stand, or by the labels in their “topRow” and “leftColumn”.',
  }),
};

/** A number as the person writes it becomes one that every program reads. */
function storedText({ book, options }: WorkbookEditor, text: string): string {
  // The locale of the editor decides how the text is read, and `String` writes a number with a
  // point: “1,5” under a locale with a decimal comma is kept as “1.5”. Formulas and text that
  // isn't a number stay exactly as typed.
  const read = parseCellInput(text, book.date1904, options.locale);
  return read.kind === 'value' && typeof read.value === 'number' ? String(read.value) : text;
}
