// The conditional formats of a sheet in its markup: rules in blocks that share their cells, and newer ones in an extension.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import {
  extensionLists,
  extensionRanges,
  setExtensionRanges,
  tidyExtensions,
} from '#xlsx/edit/markup/extension-lists.ts';
import { followFirstCell } from '#xlsx/edit/markup/follow-first-cell.ts';
import { rangesBeside } from '#xlsx/edit/markup/range-lists.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

export interface StoredRule {
  readonly rule: LosslessNode;
  /** The element that holds it, and the rules that have the same cells. */
  readonly block: LosslessNode;
  /** The list of blocks. */
  readonly parent: LosslessNode;
  readonly isExtension: boolean;
}

/** Rules count in this order, whatever their priority. One that only completes another isn't listed. */
export function storedRules(root: LosslessNode): readonly StoredRule[] {
  const main = elements(root, 'conditionalFormatting').flatMap(block =>
    elements(block, 'cfRule').map(rule => ({ rule, block, parent: root, isExtension: false })),
  );
  const twins = new Set(main.map(({ rule }) => twinId(rule)));
  const newer = extensionLists(root, 'conditionalFormattings').flatMap(parent =>
    elements(parent, 'conditionalFormatting').flatMap(block =>
      elements(block, 'cfRule')
        .filter(rule => !twins.has(attribute(rule, 'id')))
        .map(rule => ({ rule, block, parent, isExtension: true })),
    ),
  );
  return [...main, ...newer];
}

/** The element that names what completes a rule for newer programs. */
export const twinLink = (rule: LosslessNode): LosslessNode | undefined =>
  walk(first(rule, 'extLst'), 'id')[0];

const twinId = (rule: LosslessNode): string | undefined => textContent(twinLink(rule)) || undefined;

/** What completes the rule for newer programs. */
export function twinOf(root: LosslessNode, { rule }: Pick<StoredRule, 'rule'>): LosslessNode | undefined {
  const id = twinId(rule);
  if (id === undefined) return undefined;
  return extensionLists(root, 'conditionalFormattings')
    .flatMap(parent => elements(parent, 'conditionalFormatting'))
    .flatMap(block => elements(block, 'cfRule'))
    .find(each => attribute(each, 'id') === id);
}

/** What completes rules lies on the same cells as they do; call it when these have changed. */
export function alignTwins(root: LosslessNode): void {
  const places = new Map<string, readonly Range[]>();
  for (const block of elements(root, 'conditionalFormatting')) {
    const ranges = rangesIn(attribute(block, 'sqref') ?? '');
    for (const rule of elements(block, 'cfRule')) places.set(twinId(rule) ?? '', ranges);
  }
  for (const parent of extensionLists(root, 'conditionalFormattings')) {
    for (const block of elements(parent, 'conditionalFormatting')) {
      const rules = elements(block, 'cfRule');
      const wanted = new Set(rules.map(rule => places.get(attribute(rule, 'id') || ' ')));
      const [ranges] = wanted;
      if (wanted.size !== 1 || !ranges) continue;
      const text = (list: readonly Range[]) => list.map(rangeText).join(' ');
      const entry = { rule: rules[0], block, parent, isExtension: true };
      if (text(ranges) !== text(rangesOf(entry))) setBlockRanges(entry, ranges);
    }
  }
}

export const rangesOf = ({ block, isExtension }: StoredRule): readonly Range[] =>
  isExtension ? extensionRanges(block) : rangesIn(attribute(block, 'sqref') ?? '');

/** Gives a block other cells. */
export function setBlockRanges(entry: StoredRule, ranges: readonly Range[]): void {
  const { block, isExtension } = entry;
  followFirstCell(block, rangesOf(entry), ranges);
  if (isExtension) setExtensionRanges(block, ranges);
  else setAttribute(block, 'sqref', ranges.map(rangeText).join(' '));
}

/** Takes areas out of the cells of all rules; whether one lay on them. */
export function cutRules(root: LosslessNode, areas: readonly Range[]): boolean {
  const gone: StoredRule[] = [];
  let changed = false;
  for (const entries of Map.groupBy(storedRules(root), ({ block }) => block).values()) {
    const before = rangesOf(entries[0]);
    const left = rangesBeside(before, areas);
    if (left === before) continue;
    changed = true;
    if (left.length > 0) setBlockRanges(entries[0], left);
    else gone.push(...entries);
  }
  removeRules(root, gone);
  return changed;
}

/** Takes rules away, with what completes them and the lists that are empty then. */
export function removeRules(root: LosslessNode, entries: readonly StoredRule[]): void {
  const twins = new Set(entries.flatMap(({ rule }) => twinId(rule) ?? []));
  const gone = new Set(entries.map(({ rule }) => rule));
  const isEmpty = (block: LosslessNode) => elements(block, 'cfRule').length === 0;
  for (const parent of [root, ...extensionLists(root, 'conditionalFormattings')]) {
    for (const block of elements(parent, 'conditionalFormatting')) {
      keepChildren(block, rule => {
        const isTwin = parent !== root && twins.has(attribute(rule, 'id') ?? '');
        return !gone.has(rule) && !isTwin;
      });
    }
    keepChildren(parent, block => localName(block) !== 'conditionalFormatting' || !isEmpty(block));
  }
  tidyExtensions(root, 'conditionalFormattings');
}

export const priorityOf = ({ rule }: StoredRule): number => Number(attribute(rule, 'priority') ?? 0);
