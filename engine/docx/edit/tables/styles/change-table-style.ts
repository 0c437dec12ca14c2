// Changes how a table style draws one of its parts, such as the header row, in all tables that have the style.

import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create, opened, prefixed } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { storedColor } from '#docx/edit/format/named-color.ts';
import { bold, italic, textColor } from '#docx/edit/format/run-changes.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { type BorderPreset, setBorders } from '#docx/edit/tables/commands/borders.ts';
import type { BorderSpec } from '#docx/model/new-content.ts';
import { ensureTableStyle } from './apply-table-style.ts';

/** As styles name them, in the order in which they are offered; the whole table has no name there. */
export const tableStyleParts = [
  'whole',
  'firstRow',
  'lastRow',
  'firstCol',
  'lastCol',
  'band1Horz',
  'band2Horz',
  'band1Vert',
  'band2Vert',
  'nwCell',
  'neCell',
  'swCell',
  'seCell',
] as const;

export type TableStylePart = (typeof tableStyleParts)[number];

/** What isn't named stays. */
export interface TablePartChange {
  readonly bold?: boolean;
  readonly italic?: boolean;
  /** Of letters, as `textColor` takes it. */
  readonly color?: string;
  /** The same for the ground, or `none`. */
  readonly fill?: string;
  readonly lines?: BorderPreset;
  readonly line?: BorderSpec;
}

/** By the id or the name of the style; one of the usual ones comes into the document first. */
export const changeTableStyle =
  (called: string, part: TableStylePart, change: TablePartChange): WordCommand =>
  edit => {
    const id = ensureTableStyle(edit, called);
    const root = writeMainPart(edit, 'styles');
    writeTablePart(elements(root, 'style'), id, part, change, prefixOfRoot(root));
    return undefined;
  };

/** Writes into the style with that id; the others are those that it may be based on. */
export function writeTablePart(
  styles: readonly LosslessNode[],
  id: string,
  part: TableStylePart,
  { bold: isBold, italic: isItalic, color, fill, lines, line }: TablePartChange,
  prefix: string,
): void {
  const chain = tableStyleChain(styles, id);
  const style = chain[0]!;
  const partOf = (of: LosslessNode) =>
    elements(of, 'tblStylePr').find(each => attribute(each, 'type') === part);
  const holder = part === 'whole' ? style : (partOf(style) ?? addPart(style, part, prefix));
  const below =
    part === 'whole' ? chain.slice(1) : [...chain.slice(1).flatMap(of => partOf(of) ?? []), ...chain];
  const inherits = (name: string) => {
    const says = below.map(each => first(first(each, 'rPr'), name)).find(each => each !== undefined);
    return says !== undefined && !/^(?:0|false|off)$/.test(attribute(says, 'val') ?? '');
  };
  const changes = [
    ...(isBold === undefined ? [] : [bold(isBold)]),
    ...(isItalic === undefined ? [] : [italic(isItalic)]),
    ...(color === undefined ? [] : [textColor(color)]),
  ];
  for (const each of changes) each(opened(ensure(holder, `${prefix}:rPr`)), { prefix, inherits });
  if (fill !== undefined)
    setProperty(opened(ensure(holder, `${prefix}:tcPr`)), `${prefix}:shd`, prefixed(shadingOf(fill), prefix));
  if (lines) {
    const [owner, name] = part === 'whole' ? ['tblPr', 'tblBorders'] : ['tcPr', 'tcBorders'];
    const borders = ensure(opened(ensure(holder, `${prefix}:${owner}`)), `${prefix}:${name}`);
    setBorders(opened(borders), lines, prefix, line);
  }
  showBands(chain, part, prefix);
}

/** A style and those it is based on, the nearest first. */
export function tableStyleChain(styles: readonly LosslessNode[], id: string): readonly LosslessNode[] {
  const chain: LosslessNode[] = [];
  const named = (wanted: string | undefined) =>
    styles.find(each => attribute(each, 'type') === 'table' && attribute(each, 'styleId') === wanted);
  for (
    let next = named(id);
    next && !chain.includes(next);
    next = named(attribute(first(next, 'basedOn'), 'val'))
  )
    chain.push(next);
  return chain;
}

function addPart(style: LosslessNode, type: string, prefix: string): LosslessNode {
  const part = opened(create(`${prefix}:tblStylePr`, { [`${prefix}:type`]: type }));
  insertInOrder(style, part);
  return part;
}

function shadingOf(fill: string): Readonly<Record<string, string>> {
  if (fill === 'none') return { val: 'nil', color: 'auto', fill: 'auto' };
  const { shown, theme } = storedColor(fill);
  const names: Readonly<Record<string, string>> = {
    themeColor: 'themeFill',
    themeTint: 'themeFillTint',
    themeShade: 'themeFillShade',
  };
  const ofFill = Object.entries(theme).map(([name, value]) => [names[name]!, value]);
  return { val: 'clear', color: 'auto', fill: shown, ...Object.fromEntries(ofFill) };
}

/** Other programs draw bands only where a style says how many rows or columns one has. */
function showBands(chain: readonly LosslessNode[], part: TableStylePart, prefix: string): void {
  const [, direction] = /^band\d(Horz|Vert)$/.exec(part) ?? [];
  if (!direction) return;
  const size = direction === 'Horz' ? 'tblStyleRowBandSize' : 'tblStyleColBandSize';
  if (chain.some(style => first(first(style, 'tblPr'), size))) return;
  setProperty(opened(ensure(chain[0]!, `${prefix}:tblPr`)), `${prefix}:${size}`, { [`${prefix}:val`]: 1 });
}
