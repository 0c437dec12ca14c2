// Changes how groups of sparklines look, what they show, and which sparklines belong together.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import {
  type AxisLimit,
  type PointKind,
  pointKinds,
  type SparklineKind,
} from '#xlsx/grid/sparklines/sparkline-group.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { ColorChoice } from '#xlsx/model/style.ts';
import { referenceTo, sparklineElements } from './paired-cells.ts';
import { editGroups, liesIn, setSparklines, sparklinesIn } from './stored-groups.ts';

/**
 * These names also make the names of the stored elements: "high" is kept as `colorHigh`. Renaming
 * one changes what is written to the file.
 */
export const coloredParts = [
  'series',
  'negative',
  'axis',
  'markers',
  'first',
  'last',
  'high',
  'low',
] as const;
export type ColoredPart = (typeof coloredParts)[number];

/** What isn't named stays. */
export interface SparklineChange extends Readonly<Partial<Record<PointKind, boolean>>> {
  readonly kind?: SparklineKind;
  /** The width of lines in points. */
  readonly weight?: number;
  readonly colors?: Readonly<Partial<Record<ColoredPart, ColorChoice>>>;
  readonly showsAxis?: boolean;
  readonly rightToLeft?: boolean;
  readonly least?: AxisLimit;
  readonly most?: AxisLimit;
  /**
   * This and `ownMost` count only where the limit of that end is "custom" once the change is made.
   */
  readonly ownLeast?: number;
  readonly ownMost?: number;
  readonly emptyCells?: 'gap' | 'zero' | 'span';
  readonly showsHidden?: boolean;
}

const capital = (text: string) => text[0]!.toUpperCase() + text.slice(1);

/** Of all groups with a sparkline in the areas. Call it within a step. */
export function changeSparklines(
  editor: WorkbookEditor,
  ref: SheetRef,
  areas: readonly Range[],
  change: SparklineChange,
): void {
  editGroups(editor, ref, areas, found => {
    for (const group of found) changeGroup(group, change);
  });
}

/**
 * Edits the group in place. The order matters only for the axis limits, whose types must be set
 * before their numbers.
 */
function changeGroup(group: LosslessNode, change: SparklineChange): void {
  // Three cases: a value that isn't named leaves the attribute alone, the usual one is not spelled
  // out, and another is written. A weight of 0.75 thus clears `lineWeight`, while 1.5 is stored.
  const set = (name: string, value: string | undefined, usual: string) => {
    if (value === undefined) return;
    setAttribute(group, name, value === usual ? undefined : value);
  };
  // Off must differ from not named: false gives "0", which resets the attribute, and undefined
  // leaves it as it is.
  const flag = (on: boolean | undefined) => (on === undefined ? undefined : on ? '1' : '0');
  set('type', change.kind, 'line');
  set('lineWeight', change.weight === undefined ? undefined : String(change.weight), '0.75');
  for (const kind of pointKinds) set(kind, flag(change[kind]), '0');
  set('displayXAxis', flag(change.showsAxis), '0');
  set('rightToLeft', flag(change.rightToLeft), '0');
  set('displayEmptyCellsAs', change.emptyCells, 'zero');
  set('displayHidden', flag(change.showsHidden), '0');
  const limits = [
    ['minAxisType', 'manualMin', change.least, change.ownLeast],
    ['maxAxisType', 'manualMax', change.most, change.ownMost],
  ] as const;
  for (const [type, manual, limit, value] of limits) {
    set(type, limit, 'individual');
    // Reads the type back from the group instead of the change, so a limit that was custom before
    // counts too. With `ownLeast` 5 and no `least`, such a group gets `manualMin` 5, while a group
    // with another type loses any number it had.
    if (attribute(group, type) !== 'custom') removeAttribute(group, manual);
    else if (value !== undefined) setAttribute(group, manual, value);
  }
  for (const part of coloredParts) {
    const color = change.colors?.[part];
    if (color !== undefined) setColor(group, `color${capital(part)}`, color);
  }
}

function setColor(group: LosslessNode, name: string, color: ColorChoice): void {
  // Stored colors have the opacity in front: "#1a2b3c" becomes "FF1A2B3C", and automatic is
  // written as opaque black. A theme color keeps its index, and a tint of 0 is left out.
  const stored =
    typeof color === 'string'
      ? { rgb: color === 'automatic' ? 'FF000000' : `FF${color.slice(1).toUpperCase()}` }
      : { theme: color.theme, tint: color.tint || undefined };
  setChild(group, create(sameNamespace(group, name), stored));
}

/** All sparklines in the areas follow the look of the first group. Call it within a step. */
export function groupSparklines(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  editGroups(editor, ref, areas, ([firstGroup, ...others]) => {
    if (!firstGroup || others.length === 0) return;
    // Takes whole groups, so sparklines outside the areas come along if their group has one
    // inside. They must be gathered before the loop below empties the other groups.
    setSparklines(firstGroup, [firstGroup, ...others].flatMap(sparklinesIn));
    for (const group of others) setSparklines(group, []);
  });
}

/** Each sparkline in the areas gets a group of its own that looks the same. Call it within a step. */
export function ungroupSparklines(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  editGroups(editor, ref, areas, (found, list) => {
    for (const group of found) {
      const all = sparklinesIn(group);
      // A sparkline that is alone already has a group of its own.
      if (all.length < 2) continue;
      const chosen = all.filter(each => liesIn(each, areas));
      // The old group must not end up empty. If all 3 of its sparklines are chosen, the first
      // stays and 2 leave; if 2 of 3 are chosen, both leave and the third stays.
      const leaving = chosen.length === all.length ? chosen.slice(1) : chosen;
      setSparklines(
        group,
        all.filter(each => !leaving.includes(each)),
      );
      const own = leaving.map(each => ownGroup(group, each));
      // The new groups stand right behind the one they came from, and the rest of the list keeps
      // its order.
      list.children = list.children.flatMap(each => (each === group ? [group, ...own] : [each]));
    }
  });
}

function ownGroup(group: LosslessNode, sparkline: LosslessNode): LosslessNode {
  const copy = cloneTree(group);
  setSparklines(copy, [sparkline]);
  // The clone also copied the identifier of the group, whatever prefix it has, and two groups must
  // not share one.
  for (const [name] of attributeEntries(copy)) if (name.endsWith(':uid')) setAttribute(copy, name, newGuid());
  return copy;
}

/** The group of a cell gets other cells and numbers; its look stays. Call it within a step. */
export function moveSparklines(
  editor: WorkbookEditor,
  ref: SheetRef,
  at: Range,
  place: Range,
  source: Sheet,
  data: Range,
): void {
  const entries = sparklineElements(place, source, data);
  // Both places are needed: the group to move is found by its old cell, and groups at the new
  // place have to make room.
  editGroups(editor, ref, [at, place], found => {
    const own = found.find(group => sparklinesIn(group).some(each => liesIn(each, [at])));
    for (const group of found) {
      const left = sparklinesIn(group).filter(each => !liesIn(each, [place]));
      // The moved group loses all its former sparklines in favor of the new entries. Others lose
      // just those in the way, so that no cell gets two. If no group lies at the old cell, nothing
      // changes.
      if (own) setSparklines(group, group === own ? entries : left);
    }
  });
}

/** The sparkline of a cell shows other numbers. Call it within a step. */
export function pointSparkline(
  editor: WorkbookEditor,
  ref: SheetRef,
  at: Range,
  source: Sheet,
  data: Range,
): void {
  editGroups(editor, ref, [at], found => {
    for (const each of found.flatMap(sparklinesIn)) {
      // The groups come whole, so their sparklines in other cells have to be passed over. The
      // reference is put in as raw markup, so a sheet name with an ampersand must be escaped.
      if (liesIn(each, [at])) first(each, 'f')!.children = [escapeText(referenceTo(source, data))];
    }
  });
}
