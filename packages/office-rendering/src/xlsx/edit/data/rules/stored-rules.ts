// The conditional formats of a sheet in its markup: rules in blocks that share their cells, and newer ones in an extension.
import {
  extensionLists,
  extensionRanges,
  setExtensionRanges,
  tidyExtensions,
} from '#xlsx/edit/markup/extension-lists.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { findDescendants, type RawElement, rawChild, rawChildren, rawText } from '#xlsx/raw-xml/element.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

export interface StoredRule {
  readonly rule: RawElement;
  /** The element that holds it, and the rules that have the same cells. */
  readonly block: RawElement;
  /** The list of blocks. */
  readonly parent: RawElement;
  readonly isExtension: boolean;
}

/** Rules count in this order, whatever their priority. One that only completes another isn't listed. */
export function storedRules(root: RawElement): readonly StoredRule[] {
  const main = rawChildren(root, 'conditionalFormatting').flatMap(block =>
    rawChildren(block, 'cfRule').map(rule => ({ rule, block, parent: root, isExtension: false })),
  );
  const twins = new Set(main.map(({ rule }) => twinId(rule)));
  const newer = extensionLists(root, 'conditionalFormattings').flatMap(parent =>
    rawChildren(parent, 'conditionalFormatting').flatMap(block =>
      rawChildren(block, 'cfRule')
        .filter(rule => !twins.has(rule.attrs.get('id')))
        .map(rule => ({ rule, block, parent, isExtension: true })),
    ),
  );
  return [...main, ...newer];
}

/** The element that names what completes a rule for newer programs. */
export const twinLink = (rule: RawElement): RawElement | undefined =>
  findDescendants(rawChild(rule, 'extLst'), 'id')[0];

const twinId = (rule: RawElement): string | undefined => rawText(twinLink(rule)) || undefined;

/** What completes the rule for newer programs. */
export function twinOf(root: RawElement, { rule }: StoredRule): RawElement | undefined {
  const id = twinId(rule);
  if (id === undefined) return undefined;
  return extensionLists(root, 'conditionalFormattings')
    .flatMap(parent => rawChildren(parent, 'conditionalFormatting'))
    .flatMap(block => rawChildren(block, 'cfRule'))
    .find(each => each.attrs.get('id') === id);
}

/** What completes rules lies on the same cells as they do; call it when these have changed. */
export function alignTwins(root: RawElement): void {
  const places = new Map<string, readonly Range[]>();
  for (const block of rawChildren(root, 'conditionalFormatting')) {
    const ranges = rangesIn(block.attrs.get('sqref') ?? '');
    for (const rule of rawChildren(block, 'cfRule')) places.set(twinId(rule) ?? '', ranges);
  }
  for (const parent of extensionLists(root, 'conditionalFormattings')) {
    for (const block of rawChildren(parent, 'conditionalFormatting')) {
      const rules = rawChildren(block, 'cfRule');
      const wanted = new Set(rules.map(rule => places.get(rule.attrs.get('id') || ' ')));
      const [ranges] = wanted;
      if (wanted.size !== 1 || !ranges) continue;
      const text = (list: readonly Range[]) => list.map(rangeText).join(' ');
      const entry = { rule: rules[0], block, parent, isExtension: true };
      if (text(ranges) !== text(rangesOf(entry))) setBlockRanges(entry, ranges);
    }
  }
}

export const rangesOf = ({ block, isExtension }: StoredRule): readonly Range[] =>
  isExtension ? extensionRanges(block) : rangesIn(block.attrs.get('sqref') ?? '');

/** The cell for which the formulas of the rules are written. */
export const firstCell = (ranges: readonly Range[]) => ({
  row: ranges.reduce((least, { top }) => Math.min(least, top), Number.POSITIVE_INFINITY),
  column: ranges.reduce((least, { left }) => Math.min(least, left), Number.POSITIVE_INFINITY),
});

/** Gives a block other cells. Its formulas are written anew when its first cell is another one then. */
export function setBlockRanges(entry: StoredRule, ranges: readonly Range[]): void {
  const { block, isExtension } = entry;
  const [before, after] = [firstCell(rangesOf(entry)), firstCell(ranges)];
  const [rows, columns] = [after.row - before.row, after.column - before.column];
  if (rows !== 0 || columns !== 0) {
    for (const rule of rawChildren(block, 'cfRule')) {
      changeFormulas(rule, formula => formulaTranslator(formula)(rows, columns));
    }
  }
  if (isExtension) setExtensionRanges(block, ranges);
  else block.attrs.set('sqref', ranges.map(rangeText).join(' '));
}

/** Takes rules away, with what completes them and the lists that are empty then. */
export function removeRules(root: RawElement, entries: readonly StoredRule[]): void {
  const twins = new Set(entries.flatMap(({ rule }) => twinId(rule) ?? []));
  const gone = new Set(entries.map(({ rule }) => rule));
  const isEmpty = (block: RawElement) => rawChildren(block, 'cfRule').length === 0;
  for (const parent of [root, ...extensionLists(root, 'conditionalFormattings')]) {
    for (const block of rawChildren(parent, 'conditionalFormatting')) {
      keep(block, node => !gone.has(node) && !(parent !== root && twins.has(node.attrs.get('id') ?? '')));
    }
    keep(parent, node => !(node.name.endsWith('conditionalFormatting') && isEmpty(node)));
  }
  tidyExtensions(root, 'conditionalFormattings');
}

function keep({ children }: RawElement, wanted: (child: RawElement) => boolean): void {
  const kept = children.filter(node => !(typeof node === 'object' && 'name' in node) || wanted(node));
  if (kept.length < children.length) children.splice(0, children.length, ...kept);
}

export const priorityOf = ({ rule }: StoredRule): number => Number(rule.attrs.get('priority') ?? 0);

/** The parts of a range that lie outside of another. */
export function cutRange(range: Range, cut: Range): readonly Range[] {
  const { top, left, bottom, right } = range;
  if (cut.top > bottom || cut.bottom < top || cut.left > right || cut.right < left) return [range];
  const [first, last] = [Math.max(top, cut.top), Math.min(bottom, cut.bottom)];
  return [
    { ...range, bottom: cut.top - 1 },
    { ...range, top: cut.bottom + 1 },
    { top: first, bottom: last, left, right: cut.left - 1 },
    { top: first, bottom: last, left: cut.right + 1, right },
  ].filter(part => part.top <= part.bottom && part.left <= part.right);
}
