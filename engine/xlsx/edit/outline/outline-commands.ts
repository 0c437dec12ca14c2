// Rows and columns are grouped, and groups are closed and opened.

import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { LineSpan } from '#xlsx/edit/lines/line-span.ts';
import { setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { LineMap } from '#xlsx/model/line-map.ts';
import type { OutlineSettings, Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { type OutlineAxis, type OutlineGroup, outlineGroups, outlineLevels } from './outline-groups.ts';

/**
 * Thrown before a transaction opens, so a refused command leaves the workbook as it was.
 */
class OutlineError extends UserFacingError {
  override name = 'OutlineError';
}

/**
 * Levels run from 1 to 7. The message speaks of eight because a level button hides its own level
 * and all deeper ones, so showing everything takes one button more.
 */
const mostLevels = 7;

function changeLevels(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: OutlineAxis,
  label: string,
  levels: LineMap<number>,
): void {
  // Levels and flags change in one transaction. The levels go first, because stale flags are told
  // by the groups that the new levels make.
  editor.transact(label, () => {
    editor.changeSheet(ref, axis === 'row' ? { rowOutline: levels } : { columnOutline: levels });
    dropStaleFlags(editor, ref, axis);
  });
}

/** Only lines that stand for a group say that it is closed. */
function dropStaleFlags(editor: WorkbookEditor, ref: SheetRef, axis: OutlineAxis): void {
  // Fetched here, after the caller's change, so that the groups follow the new levels or the new
  // side of the summary lines.
  const sheet = editor.sheet(ref);
  const summaries = new Set(outlineGroups(sheet, axis).map(group => group.summary));
  const flags = collapsedOf(sheet, axis);
  const kept = linesOf(flags).filter(line => summaries.has(line));
  if (kept.length < flags.size) writeFlags(editor, ref, axis, kept);
}

const collapsedOf = (sheet: Sheet, axis: OutlineAxis): LineMap<true> =>
  axis === 'row' ? sheet.collapsedRows : sheet.collapsedColumns;

/**
 * Runs become single lines: a run from 3 to 5 gives 3, 4, 5.
 */
const linesOf = (map: LineMap<true>): number[] =>
  map.runs().flatMap(({ from, to }) => Array.from({ length: to - from + 1 }, (_, at) => from + at));

function writeFlags(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: OutlineAxis,
  lines: readonly number[],
): void {
  const sorted = [...new Set(lines)].filter(line => line > 0).sort((one, other) => one - other);
  const flags = LineMap.of(sorted.map(line => ({ from: line, to: line, value: true as const })));
  editor.changeSheet(ref, axis === 'row' ? { collapsedRows: flags } : { collapsedColumns: flags });
}

/** Raises the level of each line by one. */
export function groupLines(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: OutlineAxis,
  { from, to }: LineSpan,
): void {
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  const levels = outlineLevels(sheet, axis);
  const present = [...levels.runsIn(from, to)];
  // One line at level 7 refuses the whole span, before anything has changed.
  if (present.some(run => run.value >= mostLevels)) {
    throw new OutlineError(tr('Outlines can have at most eight levels; this group would add a ninth.'));
  }
  // The order matters: first the whole span gets level 1, then the lines that had a level get
  // their old one plus one. Grouping 2 to 6 where 4 to 5 have level 1 leaves 2, 3 and 6 at 1 and
  // puts 4 and 5 at 2.
  const raised = levels
    .patch([{ from, to, value: 1 }])
    .patch(present.map(run => ({ ...run, value: run.value + 1 })));
  changeLevels(editor, ref, axis, tr('Group'), raised);
}

/** Lowers the level of each grouped line by one. */
export function ungroupLines(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: OutlineAxis,
  { from, to }: LineSpan,
): void {
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  const levels = outlineLevels(sheet, axis);
  const present = [...levels.runsIn(from, to)];
  if (present.length === 0) {
    throw new OutlineError(
      tr('Cannot ungroup. To start an outline, select the detail rows or columns and group them.'),
    );
  }
  // A line at level 1 ends with no level at all, not with 0. Lines in the span that had none are
  // left alone.
  const lowered = levels.patch(
    present.map(run => ({ ...run, value: run.value > 1 ? run.value - 1 : undefined })),
  );
  changeLevels(editor, ref, axis, tr('Ungroup'), lowered);
}

/** Takes the groups away; what is hidden stays hidden. */
export function clearOutline(
  editor: WorkbookEditor,
  ref: SheetRef,
  axes: readonly OutlineAxis[] = ['row', 'column'],
): void {
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  // One axis with levels is enough to go on.
  if (axes.every(axis => outlineLevels(sheet, axis).size === 0)) {
    throw new OutlineError(tr('There is no outline to clear.'));
  }
  const label = tr('Clear Outline');
  editor.transact(label, () => {
    // Without levels there are no groups, so changeLevels also drops every closed flag of the
    // axis. Hidden lines aren't touched.
    for (const axis of axes) changeLevels(editor, ref, axis, label, LineMap.empty);
  });
}

/** A plus or minus button. Nothing happens when the group is no longer there. */
export function setGroupCollapsed(
  editor: WorkbookEditor,
  ref: SheetRef,
  wanted: Pick<OutlineGroup, 'axis' | 'level' | 'start' | 'end'>,
  collapsed: boolean,
): void {
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  const { axis } = wanted;
  const groups = outlineGroups(sheet, axis);
  // The group is looked up by its place among the present groups, since the caller's may be out of
  // date. The level counts too: nested groups can cover the same lines.
  const group = groups.find(
    each => each.level === wanted.level && each.start === wanted.start && each.end === wanted.end,
  );
  if (!group) return;
  editor.transact(collapsed ? tr('Hide Detail') : tr('Show Detail'), () => {
    const flags = linesOf(collapsedOf(sheet, axis));
    if (collapsed) {
      setLinesHidden(editor, ref, axis, [{ from: group.start, to: group.end }], true);
      // Flags of groups inside stay, so that opening this one later can leave them closed.
      writeFlags(editor, ref, axis, [...flags, group.summary]);
      return;
    }
    const closed = groups.filter(
      each =>
        each.level > group.level &&
        each.start >= group.start &&
        each.end <= group.end &&
        each.summary !== group.summary &&
        flags.includes(each.summary),
    );
    setLinesHidden(editor, ref, axis, openLines(group, closed), false);
    writeFlags(
      editor,
      ref,
      axis,
      flags.filter(line => line !== group.summary),
    );
  });
}

/** The lines of a group outside the closed ones in it. */
function openLines({ start, end }: OutlineGroup, closed: readonly OutlineGroup[]): readonly LineSpan[] {
  // Walks the closed groups by their start and collects the gaps: for 2 to 9 with 3 to 5 closed,
  // that is 2 to 2 and 6 to 9.
  const spans: LineSpan[] = [];
  let from = start;
  for (const inner of [...closed].sort((one, other) => one.start - other.start)) {
    if (inner.start > from) spans.push({ from, to: inner.start - 1 });
    // The maximum keeps a closed group within another from moving the place back: after 3 to 8, a
    // group from 4 to 5 leaves it at 9.
    from = Math.max(from, inner.end + 1);
  }
  return from <= end ? [...spans, { from, to: end }] : spans;
}

/** Hide Detail and Show Detail at a line. */
export function toggleDetail(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: OutlineAxis,
  line: number,
  show: boolean,
): void {
  const groups = outlineGroups(editor.sheet(ref), axis);
  const holds = (group: OutlineGroup) => line >= group.start && line <= group.end;
  const touched = groups.filter(group => group.summary === line || holds(group));
  if (touched.length === 0) throw new OutlineError(tr('The selection is not part of an outline group.'));
  // Showing prefers a closed group whose summary is this line, the outermost if there are several,
  // and then the innermost closed one around the line. Hiding takes the innermost group still
  // open, so repeated calls close from the inside outwards. Without a target nothing happens.
  const target = show
    ? (touched.find(group => group.collapsed && group.summary === line) ??
      innermost(touched.filter(group => group.collapsed && holds(group))))
    : innermost(touched.filter(group => !group.collapsed));
  if (target) setGroupCollapsed(editor, ref, target, !show);
}

function innermost(groups: readonly OutlineGroup[]): OutlineGroup | undefined {
  // For an empty list the maximum is -Infinity, which no group has, so the result is undefined.
  const deepest = Math.max(...groups.map(group => group.level));
  return groups.find(group => group.level === deepest);
}

/** A level button: everything below that level is hidden, all else of the outline is shown. */
export function showOutlineLevel(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: OutlineAxis,
  level: number,
): void {
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  const runs = outlineLevels(sheet, axis).runs();
  if (runs.length === 0) return;
  editor.transact(tr('Show Level'), () => {
    // The comparison with the level binds first, then its result is matched with isBelow. With 2
    // to 9 at level 1 and 3 to 5 at level 2, level 2 hides 3 to 5 and shows 2 and 6 to 9.
    const [below, above] = [true, false].map(isBelow => runs.filter(run => run.value >= level === isBelow));
    if (below.length > 0) setLinesHidden(editor, ref, axis, below, true);
    if (above.length > 0) setLinesHidden(editor, ref, axis, above, false);
    // The sheet from before the step will do, because only levels and settings decide where groups
    // and their summaries are, and neither changes here.
    const closed = outlineGroups(sheet, axis).filter(group => group.level >= level);
    writeFlags(
      editor,
      ref,
      axis,
      closed.map(group => group.summary),
    );
  });
}

/** On which side of their groups the summary lines stand. */
export function setOutlineSettings(
  editor: WorkbookEditor,
  ref: SheetRef,
  changes: Partial<OutlineSettings>,
): void {
  const sheet = editor.sheet(ref);
  assertUnprotected(sheet);
  editor.transact(tr('Outline Settings'), () => {
    editor.changeSheet(ref, { outlineSettings: { ...sheet.outlineSettings, ...changes } });
    // A flag doesn't move with the summary line. When the summary of 2 to 9 goes from 10 to 1, the
    // flag on 10 is dropped unless another group has its summary there.
    for (const axis of ['row', 'column'] as const) dropStaleFlags(editor, ref, axis);
  });
}
