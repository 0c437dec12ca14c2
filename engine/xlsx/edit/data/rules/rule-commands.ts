// The commands of conditional formats: new rules, their order, and clearing them.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { withStoredCode } from '#xlsx/edit/cells/looks/stored-number-format.ts';
import { addDifferential, differentialElement } from '#xlsx/edit/data/formats/differential-formats.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { ruleFormula } from '#xlsx/entry/rule-formula.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { cellAddress, type Position, type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { insertRule, sortRules } from './insert-block.ts';
import { type GraphicRule, type NewRule, type RuleGround, ruleElement } from './new-rule.ts';
import { completeBar, writeNewerBar } from './newer-bars.ts';
import {
  alignTwins,
  cutRules,
  priorityOf,
  rangesOf,
  removeRules,
  type StoredRule,
  storedRules,
  twinOf,
} from './stored-rules.ts';

/** The new rule comes before all others. Its formulas are written for the cell `typedAt`. */
export function addRule(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  rule: NewRule,
  typedAt: Position = firstCell(ranges),
): void {
  // With priority 1, `putRule` moves every rule that has a priority of 1 or more down by one.
  putRule(editor, ref, ranges, rule, typedAt, 1);
}

/** Puts a rule in the place of another one. */
export function editRule(
  editor: WorkbookEditor,
  ref: SheetRef,
  index: number,
  ranges: readonly Range[],
  rule: NewRule,
): void {
  // Removing and putting are two changes of the sheet; the outer transaction holds them together.
  editor.transact(tr('Edit Rule'), () => {
    // Changing the marks in place is tried first, because removing the rule would lose what its
    // extension says.
    if ('kind' in rule && changeGraphic(editor, ref, index, ranges, rule)) return;
    let priority = 1;
    changeRules(editor, ref, tr('Edit Rule'), root => {
      // The old rule has to go before the new one is put. If rules with priorities 1 and 3 remain
      // after taking out 2, `putRule` moves 3 to 4 and the new rule gets 2.
      const old = ruleAt(storedRules(root), index);
      priority = priorityOf(old);
      removeRules(root, [old]);
    });
    putRule(editor, ref, ranges, rule, firstCell(ranges), priority);
  });
}

function putRule(
  editor: WorkbookEditor,
  ref: SheetRef,
  ranges: readonly Range[],
  rule: NewRule,
  typedAt: Position,
  priority: number,
): void {
  // Graphic rules carry no format, so they get no entry among the differential formats and no
  // `dxfId`.
  const format = 'format' in rule && rule.format ? withStoredCode(editor, rule.format) : undefined;
  changeRules(editor, ref, tr('New Rule'), root => {
    const index = format && addDifferential(editor, styles => differentialElement(styles, format));
    const ground = groundOf(editor, ref, root, ranges, typedAt, index);
    // Makes room: for priority 2, rules with 2 and 3 become 3 and 4, while 1 stays. This must
    // happen before the insertion, or the new rule would be moved as well.
    for (const other of storedRules(root)) {
      if (priorityOf(other) >= priority) setAttribute(other.rule, 'priority', priorityOf(other) + 1);
    }
    // `insertRule` compares this text exactly, so the same ranges in another order get a block of
    // their own.
    const sqref = ranges.map(rangeText).join(' ');
    const made = ruleElement(rule, { ...ground, priority });
    insertRule(root, sqref, made);
    // The twin takes its stops from the finished element, so it comes last.
    if ('kind' in rule && rule.kind === 'bar') completeBar(root, made, ranges, rule);
  });
}

/**
 * Gathers what `ruleElement` needs except the priority, which callers add. `typedAt` is the cell
 * from which relative references in typed formulas are meant.
 */
export function groundOf(
  editor: WorkbookEditor,
  ref: SheetRef,
  root: LosslessNode,
  ranges: readonly Range[],
  typedAt: Position,
  format?: number,
): Omit<RuleGround, 'priority'> {
  const first = firstCell(ranges);
  // The stored form is written for the first cell, so the formula moves by the distance to it.
  // Typed at A3 for ranges that begin at A1, the shift is -2 rows and 0 columns, and `A3>5`
  // becomes `A1>5`.
  const stored = (formula: string) =>
    formulaTranslator(ruleFormula(formula, editor.book, editor.options, editor.sheet(ref), typedAt))(
      first.row - typedAt.row,
      first.column - typedAt.column,
    );
  const { book, options } = editor;
  const { locale, formulaLanguage } = options;
  const cell = cellAddress(first.row, first.column);
  return { root, cell, date1904: book.date1904, locale, formulaLanguage, format, stored };
}

/** Whether the rule stayed and only its marks changed: then all that newer programs know of it stays as well. */
function changeGraphic(
  editor: WorkbookEditor,
  ref: SheetRef,
  index: number,
  ranges: readonly Range[],
  next: GraphicRule,
): boolean {
  // Stays false on each early return below, which tells `editRule` to replace the whole rule
  // instead.
  let changed = false;
  changeRules(editor, ref, tr('Edit Rule'), root => {
    const entry = ruleAt(storedRules(root), index);
    const text = (areas: readonly Range[]) => areas.map(rangeText).join(' ');
    // Other ranges would need another block, so the rule can't stay where it is.
    if (entry.isExtension || text(rangesOf(entry)) !== text(ranges)) return;
    const ground = groundOf(editor, ref, root, ranges, firstCell(ranges));
    // A whole rule is made just to take its inner element; the existing rule keeps its own
    // attributes and extension.
    const [made] = elements(ruleElement(next, { ...ground, priority: priorityOf(entry) }));
    const { children } = entry.rule;
    // Found by name, so a bar can replace a bar, but a change from bar to icons finds nothing and
    // leaves the rule untouched.
    const at = children.findIndex(node => typeof node !== 'string' && node.name === made.name);
    if (at < 0) return;
    // Has to come before the twin is written, since `writeNewerBar` reads the stops from this
    // rule.
    children[at] = made;
    if (next.kind === 'bar') {
      const newer = twinOf(root, entry);
      // An existing twin is always brought up to date. Without one, a twin is made just for a
      // solid fill or automatic ends, which the first rule can't express.
      if (newer) writeNewerBar(newer, entry.rule, next);
      else if (next.isSolid || next.stops.some(({ type }) => type === 'auto')) {
        completeBar(root, entry.rule, rangesOf(entry), next);
      }
    }
    changed = true;
  });
  return changed;
}

/** The named rules get the first priorities in that order; the others follow as they were. */
export function setRuleOrder(editor: WorkbookEditor, ref: SheetRef, order: readonly number[]): void {
  changeRules(editor, ref, tr('Edit Rule'), root => {
    const rules = storedRules(root);
    // An unknown index throws here, before any priority is written.
    const named = order.map(index => ruleAt(rules, index));
    const others = rules
      .filter(rule => !named.includes(rule))
      .sort((one, other) => priorityOf(one) - priorityOf(other));
    // Numbers without gaps from 1. If the rules at 0, 1, 2 have priorities 1, 2, 3 and the order
    // is [2], they get 2, 3, 1.
    for (const [at, { rule }] of [...named, ...others].entries()) {
      setAttribute(rule, 'priority', at + 1);
    }
    // The places of rules in their blocks have to agree with the new priorities.
    sortRules(root);
  });
}

export function setRuleStops(editor: WorkbookEditor, ref: SheetRef, index: number, stops: boolean): void {
  changeRules(editor, ref, tr('Edit Rule'), root => {
    const element = ruleAt(storedRules(root), index).rule;
    setAttribute(element, 'stopIfTrue', stops ? '1' : undefined);
  });
}

export function deleteRules(editor: WorkbookEditor, ref: SheetRef, indexes: readonly number[]): void {
  changeRules(editor, ref, tr('Delete Rule'), root => {
    // All indexes are looked up in one list before anything is removed, so taking out one rule
    // doesn't shift the meaning of the next index.
    const rules = storedRules(root);
    removeRules(
      root,
      indexes.map(index => ruleAt(rules, index)),
    );
  });
}

/** Without ranges, from the whole sheet. */
export function clearRules(editor: WorkbookEditor, ref: SheetRef, ranges?: readonly Range[]): void {
  changeRules(editor, ref, tr('Clear Rules'), root => {
    // With ranges, rules are cut by those areas rather than removed as a whole.
    if (ranges) cutRules(root, ranges);
    else removeRules(root, storedRules(root));
  });
}

/**
 * Also throws for a negative index or one past the end, so callers can rely on a rule.
 */
export function ruleAt(rules: readonly StoredRule[], index: number): StoredRule {
  const found = rules[index];
  if (!found) throw new Error(`No conditional formatting rule ${index}`);
  return found;
}

/** Rules of PivotTables are named there by their priority, so a change of it is told to them. */
export function changeRules(
  editor: WorkbookEditor,
  ref: SheetRef,
  label: string,
  change: (root: LosslessNode) => void,
): void {
  // Asked before the transaction starts, so a refused change touches nothing.
  assertAllowed(editor.sheet(ref), 'formatCells');
  editor.transact(label, () => {
    const moved = new Map<string, string>();
    editSheetMarkup(editor, ref, root => {
      // Noted before the change. The elements themselves serve as keys later, so `change` has to
      // alter a rule's element in place if PivotTables are to follow it.
      const ofPivots = storedRules(root)
        .filter(({ block }) => attribute(block, 'pivot') === '1' || attribute(block, 'pivot') === 'true')
        .map(({ rule }) => [rule, attribute(rule, 'priority') ?? '0'] as const);
      change(root);
      // Runs after every change, so single commands needn't align the twins themselves.
      alignTwins(root);
      // A removed rule has no new priority to tell, even if its element was altered on the way.
      const kept = new Set(storedRules(root).map(({ rule }) => rule));
      for (const [rule, before] of ofPivots) {
        const now = attribute(rule, 'priority') ?? '0';
        if (kept.has(rule) && now !== before) moved.set(before, now);
      }
      return true;
    });
    // PivotTables have parts of their own, so they are edited after the sheet's markup, but within
    // the same transaction.
    if (moved.size > 0) relinkPivots(editor, ref, moved);
  });
}

function relinkPivots(editor: WorkbookEditor, ref: SheetRef, moved: ReadonlyMap<string, string>): void {
  // External targets are no parts of this package and can't be edited.
  const pivots = editor.book.package
    .relationships(editor.sheet(ref).part)
    .filter(({ type, external }) => !external && type.endsWith('/pivotTable'));
  for (const { target } of pivots) {
    editPart(editor, target, root => {
      // The matches are collected before any is changed, and each is changed once. With 1 to 2 and
      // 2 to 3, a format named 1 ends at 2 and isn't carried on to 3.
      const named = walk(root, 'conditionalFormat').filter(each =>
        moved.has(attribute(each, 'priority') ?? ''),
      );
      for (const each of named) setAttribute(each, 'priority', moved.get(attribute(each, 'priority')!)!);
      // Tells `editPart` whether anything in this part was changed.
      return named.length > 0;
    });
  }
}
