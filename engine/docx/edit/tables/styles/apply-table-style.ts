// Gives a table one of the styles, and says which of its rows and columns look special.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { mainPartRoot, withPrefix, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { tableCommand } from '#docx/edit/tables/commands/table-command.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { themeHex } from '#docx/edit/theme/theme-colors.ts';
import type { StyleResolver } from '#docx/read/styles/style-resolver.ts';
import { type TableOptions, tableOptionBits } from '#docx/read/tables/table-look.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { tableStyleXml } from './style-xml.ts';
import { tableLooks } from './table-looks.ts';

/** By the id or the name of the style. Lines that the table, its rows and its cells had themselves give way to it. */
export const applyTableStyle = (style: string): WordCommand =>
  tableCommand(({ edit, table, prefix }) => {
    const name = (local: string) => `${prefix}:${local}`;
    const properties = ensure(table, name('tblPr'));
    setProperty(properties, name('tblStyle'), { [name('val')]: ensureTableStyle(edit, style) });
    setProperty(properties, name('tblBorders'), null);
    for (const row of tableRows(table)) {
      // Nothing would bring them back where a tracked change is rejected.
      if (!edit.trackFormats)
        row.children = row.children.filter(
          each => typeof each === 'string' || !hasLocalName(each, 'tblPrEx'),
        );
      for (const cell of rowCells(row)) {
        const own = first(cell, 'tcPr');
        if (first(own, 'tcBorders')) setProperty(own!, name('tcBorders'), null);
      }
    }
    if (!first(properties, 'tblLook')) writeLook(properties, usualOptions, prefix);
    return undefined;
  });

/** The id under which the document has the style; one of the usual ones is added when it isn't there. */
export function ensureTableStyle(edit: WordEdit, wanted: string): string {
  const known = mainPartRoot(edit, 'styles');
  const same = findTableStyle(known ? elements(known, 'style') : [], wanted);
  if (same) return attribute(same, 'styleId')!;
  const root = writeMainPart(edit, 'styles');
  const style = newTableStyle(stylesOf(edit.document.model), wanted, prefixOfRoot(root));
  opened(root).children.push(style);
  return attribute(style, 'styleId')!;
}

const lookOf = (wanted: string) => tableLooks.find(({ id, name }) => id === wanted || name === wanted);

/** The table style of this id or name; the usual ones are known by their names, whatever ids they have. */
export function findTableStyle(styles: readonly LosslessNode[], wanted: string): LosslessNode | undefined {
  const stored = styles.filter(each => attribute(each, 'type') === 'table' && attribute(each, 'styleId'));
  const called = (lookOf(wanted)?.name ?? wanted).toLowerCase();
  return (
    stored.find(each => attribute(first(each, 'name'), 'val')?.toLowerCase() === called) ??
    stored.find(each => attribute(each, 'styleId') === wanted)
  );
}

/** One of the usual styles, as a document gets it. */
export function newTableStyle(styles: StyleResolver, wanted: string, prefix: string): LosslessNode {
  const look = lookOf(wanted);
  if (!look) throw new UserFacingError(tr('There is no style “{name}”.', { name: wanted }));
  const xml = tableStyleXml(look, themeHex(styles.theme), styles.defaultTableStyle);
  return parseElement(withPrefix(xml, prefix));
}

/** What a new table's style shows. */
export const usualOptions: TableOptions = {
  firstRow: true,
  lastRow: false,
  firstColumn: true,
  lastColumn: false,
  noHBand: false,
  noVBand: true,
};

/** Older programs write the options as one number. */
export function tableOptions(table: LosslessNode): TableOptions {
  const look = first(first(table, 'tblPr'), 'tblLook');
  if (!look) return usualOptions;
  const all = Number.parseInt(attribute(look, 'val') ?? '0', 16) || 0;
  const says = (name: keyof TableOptions) => {
    const own = attribute(look, name);
    return own === undefined ? (all & tableOptionBits[name]) !== 0 : /^(?:1|true|on)$/.test(own);
  };
  const names = Object.keys(tableOptionBits) as (keyof TableOptions)[];
  return Object.fromEntries(names.map(name => [name, says(name)])) as unknown as TableOptions;
}

export const setTableOptions = (change: Partial<TableOptions>): WordCommand =>
  tableCommand(({ table, prefix }) => {
    writeLook(ensure(table, `${prefix}:tblPr`), { ...tableOptions(table), ...change }, prefix);
    return undefined;
  });

function writeLook(properties: LosslessNode, options: TableOptions, prefix: string): void {
  const set = Object.entries(options) as [keyof TableOptions, boolean][];
  const all = set.reduce((sum, [name, isOn]) => sum + (isOn ? tableOptionBits[name] : 0), 0);
  setProperty(properties, `${prefix}:tblLook`, {
    [`${prefix}:val`]: all.toString(16).toUpperCase().padStart(4, '0'),
    ...Object.fromEntries(set.map(([name, isOn]) => [`${prefix}:${name}`, isOn ? 1 : 0])),
  });
}
