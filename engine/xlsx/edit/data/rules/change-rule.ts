// Changes a stored rule where it stands: all that a person left as it was stays as the file has it.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, keepChildren, named } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { tr } from '#types/tr.ts';
import { withStoredCode } from '#xlsx/edit/cells/looks/stored-number-format.ts';
import {
  addDifferential,
  differentialElement,
  ensureDxfs,
  type RuleFormat,
} from '#xlsx/edit/data/formats/differential-formats.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { entriesOf } from '#xlsx/package/style-lists.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { type RuleTest, ruleElement } from './new-rule.ts';
import { changeRules, groundOf, ruleAt } from './rule-commands.ts';
import { rangesOf, type StoredRule, setBlockRanges, storedRules } from './stored-rules.ts';

/** What is missing stays. */
export interface RuleChange {
  readonly ranges?: readonly Range[];
  readonly test?: RuleTest;
  /** Only the looks that change; null takes one away. */
  readonly format?: RuleFormatChange;
}

/**
 * A look that isn't named stays as stored, while null removes it; bold: null takes away only the
 * bold.
 */
export type RuleFormatChange = { readonly [Look in keyof RuleFormat]?: RuleFormat[Look] | null };

export function changeRule(
  editor: WorkbookEditor,
  ref: SheetRef,
  index: number,
  { ranges, test, format: typed }: RuleChange,
): void {
  const format = typed && withStoredCode(editor, typed);
  // Leaves before a step is begun, so that a change that names nothing makes no entry.
  if (!ranges && !test && !format) return;
  changeRules(editor, ref, tr('Edit Rule'), root => {
    const entry = ruleAt(storedRules(root), index);
    // Comes first, as it may move the rule into a block of its own. It moves the very same node,
    // so the edits below still reach it.
    if (ranges) placeRule(entry, ranges);
    if (test) {
      // The test is written for the first cell of the new ranges, or of the present ones where
      // none are given.
      const areas = ranges ?? rangesOf(entry);
      const ground = groundOf(editor, ref, root, areas, firstCell(areas));
      // The empty format and the priority only complete the call: writeTest takes over the test
      // attributes and formulas and nothing else.
      writeTest(entry, ruleElement({ test, format: {} }, { ...ground, priority: 1 }));
    }
    if (format && entry.isExtension) changeOwnFormat(root, entry.rule, format);
    else if (format) {
      const place = Number(attribute(entry.rule, 'dxfId') ?? -1);
      // The changed format is built from a copy and added, because other rules may refer to the
      // stored one by the same number. A rule without a dxfId starts from nothing.
      const changed = addDifferential(editor, styles =>
        patched(styles, entriesOf(ensureDxfs(styles))[place], format),
      );
      setAttribute(entry.rule, 'dxfId', changed);
    }
  });
}

/** Other rules of its block stay on their cells. */
function placeRule(entry: StoredRule, ranges: readonly Range[]): void {
  const text = (areas: readonly Range[]) => areas.map(rangeText).join(' ');
  // The same ranges in the same order leave the markup untouched, and a shared block isn't split
  // for nothing.
  if (text(rangesOf(entry)) === text(ranges)) return;
  const { rule, block, parent } = entry;
  if (elements(block, 'cfRule').length === 1) {
    setBlockRanges(entry, ranges);
    return;
  }
  const own = cloneTree(block);
  // The copies of all rules are dropped from the new block and the real node is put in. With three
  // rules, two stay in the old block and one stands alone behind it.
  own.children = [rule, ...elements(own).filter(each => localName(each) !== 'cfRule')];
  block.children = block.children.filter(node => node !== rule);
  parent.children.splice(parent.children.indexOf(block) + 1, 0, own);
  setBlockRanges({ ...entry, block: own }, ranges);
}

/**
 * What makes up a test. Anything else on a rule, such as its priority or dxfId, isn't listed and
 * so survives a change of the test.
 */
const testAttributes = [
  'type',
  'operator',
  'text',
  'timePeriod',
  'rank',
  'percent',
  'bottom',
  'aboveAverage',
  'equalAverage',
  'stdDev',
];

function writeTest({ rule, isExtension }: StoredRule, made: LosslessNode): void {
  // An attribute that the new test lacks is removed, so a former rank doesn't linger on a rule
  // that now compares values.
  for (const name of testAttributes) setAttribute(rule, name, attribute(made, name));
  // Extension rules keep formulas in another element, whose text has to be escaped again after it
  // was read.
  const formulas = elements(made, 'formula').map(each =>
    isExtension ? create('xm:f', {}, [escapeText(textContent(each))]) : each,
  );
  const others = elements(rule).filter(each => !['formula', 'f'].includes(localName(each)));
  rule.children = [...formulas, ...others];
}

function changeOwnFormat(root: LosslessNode, rule: LosslessNode, format: RuleFormatChange): void {
  const own = first(rule, 'dxf');
  const next = patched(root, own, format);
  const made = named(next, own?.name ?? sameNamespace(rule, 'dxf'));
  // The new format takes the place of the old one among the children, or goes to the end where
  // there was none.
  rule.children = own ? rule.children.map(node => (node === own ? made : node)) : [...rule.children, made];
}

/**
 * The order in which the parts must stand in a format; patched sorts by it.
 */
const order = ['font', 'numFmt', 'fill', 'alignment', 'border', 'protection', 'extLst'];

/** Where each look stands in a format. */
const places: Readonly<Record<keyof RuleFormat, readonly [part: string, inFont?: string]>> = {
  bold: ['font', 'b'],
  italic: ['font', 'i'],
  strike: ['font', 'strike'],
  underline: ['font', 'u'],
  color: ['font', 'color'],
  fill: ['fill'],
  border: ['border'],
  numberFormat: ['numFmt'],
};

function removeLook(format: LosslessNode, look: keyof RuleFormat): void {
  const [name, inFont] = places[look];
  const part = first(format, name);
  if (!part) return;
  if (inFont) keepChildren(part, each => localName(each) !== inFont);
  // A font left without any look is removed altogether; fill, border and number format go as a
  // whole anyway.
  if (!inFont || elements(part).length === 0) keepChildren(format, each => each !== part);
}

/** The stored format with other looks; what these don't name stays. */
function patched(
  root: LosslessNode,
  stored: LosslessNode | undefined,
  format: RuleFormatChange,
): LosslessNode {
  const looks = Object.entries(format) as [keyof RuleFormat, unknown][];
  const kept = Object.fromEntries(looks.filter(([, value]) => value !== null)) as RuleFormat;
  const made = differentialElement(root, kept);
  if (!stored) return made;
  // Works on a copy, so the stored format stays as it is for others that use it.
  const next = cloneTree(stored);
  for (const [look, value] of looks) if (value === null) removeLook(next, look);
  for (const part of elements(made)) {
    const name = localName(part);
    const before = first(next, name);
    // Only the font is merged look by look: bold and red with a new italic give all three. Other
    // parts replace the stored one entirely.
    if (name === 'font' && before) {
      const changed = new Set(elements(part).map(each => localName(each)));
      const kept = elements(before).filter(each => !changed.has(localName(each)));
      part.children = [...elements(part), ...kept];
    }
    const others = elements(next).filter(each => each !== before);
    const rank = (element: LosslessNode) => order.indexOf(localName(element));
    next.children = [...others, part].sort((one, other) => rank(one) - rank(other));
  }
  return next;
}
