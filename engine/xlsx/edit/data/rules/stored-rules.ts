// The conditional formats of a sheet in its markup: rules in blocks that share their cells, and newer ones in an extension.
import {
  extensionLists,
  extensionRanges,
  setExtensionRanges,
  tidyExtensions,
} from '#xlsx/edit/markup/extension-lists.ts';
import { followFirstCell } from '#xlsx/edit/markup/follow-first-cell.ts';
import { rangesBeside } from '#xlsx/edit/markup/range-lists.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import {
  findDescendants,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
  rawChildren,
  rawText,
} from '#xlsx/raw-xml/element.ts';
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

/** Gives a block other cells. */
export function setBlockRanges(entry: StoredRule, ranges: readonly Range[]): void {
  const { block, isExtension } = entry;
  followFirstCell(block, rangesOf(entry), ranges);
  if (isExtension) setExtensionRanges(block, ranges);
  else block.attrs.set('sqref', ranges.map(rangeText).join(' '));
}

/** Takes areas out of the cells of all rules; whether one lay on them. */
export function cutRules(root: RawElement, areas: readonly Range[]): boolean {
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
export function removeRules(root: RawElement, entries: readonly StoredRule[]): void {
  const twins = new Set(entries.flatMap(({ rule }) => twinId(rule) ?? []));
  const gone = new Set(entries.map(({ rule }) => rule));
  const isEmpty = (block: RawElement) => rawChildren(block, 'cfRule').length === 0;
  for (const parent of [root, ...extensionLists(root, 'conditionalFormattings')]) {
    for (const block of rawChildren(parent, 'conditionalFormatting')) {
      keepChildren(block, rule => {
        const isTwin = parent !== root && twins.has(rule.attrs.get('id') ?? '');
        return !gone.has(rule) && !isTwin;
      });
    }
    keepChildren(parent, block => localName(block.name) !== 'conditionalFormatting' || !isEmpty(block));
  }
  tidyExtensions(root, 'conditionalFormattings');
}

export const priorityOf = ({ rule }: StoredRule): number => Number(rule.attrs.get('priority') ?? 0);
