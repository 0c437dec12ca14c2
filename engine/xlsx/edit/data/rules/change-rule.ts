// Changes a stored rule where it stands: all that a person left as it was stays as the file has it.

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
import {
  cloneRaw,
  elementChildren,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  rawText,
  sameNamespace,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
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

export type RuleFormatChange = { readonly [Look in keyof RuleFormat]?: RuleFormat[Look] | null };

export function changeRule(
  editor: WorkbookEditor,
  ref: SheetRef,
  index: number,
  { ranges, test, format: typed }: RuleChange,
): void {
  const format = typed && withStoredCode(editor, typed);
  if (!ranges && !test && !format) return;
  changeRules(editor, ref, tr('Edit Rule'), root => {
    const entry = ruleAt(storedRules(root), index);
    if (ranges) placeRule(entry, ranges);
    if (test) {
      const areas = ranges ?? rangesOf(entry);
      const ground = groundOf(editor, ref, root, areas, firstCell(areas));
      writeTest(entry, ruleElement({ test, format: {} }, { ...ground, priority: 1 }));
    }
    if (format && entry.isExtension) changeOwnFormat(root, entry.rule, format);
    else if (format) {
      const place = Number(entry.rule.attrs.get('dxfId') ?? -1);
      const changed = addDifferential(editor, styles =>
        patched(styles, entriesOf(ensureDxfs(styles))[place], format),
      );
      entry.rule.attrs.set('dxfId', String(changed));
    }
  });
}

/** Other rules of its block stay on their cells. */
function placeRule(entry: StoredRule, ranges: readonly Range[]): void {
  const text = (areas: readonly Range[]) => areas.map(rangeText).join(' ');
  if (text(rangesOf(entry)) === text(ranges)) return;
  const { rule, block, parent } = entry;
  if (rawChildren(block, 'cfRule').length === 1) {
    setBlockRanges(entry, ranges);
    return;
  }
  const own = cloneRaw(block);
  setChildren(own, [rule, ...elementChildren(own).filter(each => localName(each.name) !== 'cfRule')]);
  setChildren(
    block,
    block.children.filter(node => node !== rule),
  );
  parent.children.splice(parent.children.indexOf(block) + 1, 0, own);
  setBlockRanges({ ...entry, block: own }, ranges);
}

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

function writeTest({ rule, isExtension }: StoredRule, made: RawElement): void {
  for (const name of testAttributes) {
    const value = made.attrs.get(name);
    if (value === undefined) rule.attrs.delete(name);
    else rule.attrs.set(name, value);
  }
  const formulas = rawChildren(made, 'formula').map(each =>
    isExtension ? rawElement('xm:f', {}, [rawText(each)]) : each,
  );
  const others = elementChildren(rule).filter(each => !['formula', 'f'].includes(localName(each.name)));
  setChildren(rule, [...formulas, ...others]);
}

function changeOwnFormat(root: RawElement, rule: RawElement, format: RuleFormatChange): void {
  const own = rawChild(rule, 'dxf');
  const next = patched(root, own, format);
  const made = { ...next, name: own?.name ?? sameNamespace(rule, 'dxf') };
  setChildren(rule, own ? rule.children.map(node => (node === own ? made : node)) : [...rule.children, made]);
}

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

function removeLook(format: RawElement, look: keyof RuleFormat): void {
  const [name, inFont] = places[look];
  const part = rawChild(format, name);
  if (!part) return;
  if (inFont) keepChildren(part, each => localName(each.name) !== inFont);
  if (!inFont || elementChildren(part).length === 0) keepChildren(format, each => each !== part);
}

/** The stored format with other looks; what these don't name stays. */
function patched(root: RawElement, stored: RawElement | undefined, format: RuleFormatChange): RawElement {
  const looks = Object.entries(format) as [keyof RuleFormat, unknown][];
  const kept = Object.fromEntries(looks.filter(([, value]) => value !== null)) as RuleFormat;
  const made = differentialElement(root, kept);
  if (!stored) return made;
  const next = cloneRaw(stored);
  for (const [look, value] of looks) if (value === null) removeLook(next, look);
  for (const part of elementChildren(made)) {
    const name = localName(part.name);
    const before = rawChild(next, name);
    if (name === 'font' && before) {
      const changed = new Set(elementChildren(part).map(each => localName(each.name)));
      const kept = elementChildren(before).filter(each => !changed.has(localName(each.name)));
      setChildren(part, [...elementChildren(part), ...kept]);
    }
    const others = elementChildren(next).filter(each => each !== before);
    const rank = (each: RawElement) => order.indexOf(localName(each.name));
    setChildren(
      next,
      [...others, part].sort((one, other) => rank(one) - rank(other)),
    );
  }
  return next;
}
